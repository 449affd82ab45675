/*
 * Checks the sentence that CreateDescription makes from a hunt contract's logic: whom it is about,
 * what has to be done and how many times.
 */
#include "meta/events/HuntContract.h"

#include "data/Events.h"
#include "meta/Widgets.h"

namespace Brindlemark {
namespace {

class HuntContracts : public WidgetsTest {};

TEST_F(HuntContracts, SayWhomTheyAreAbout) {
    // Without a targetUnit the text says "enemies" or "friends"; with Imps as the target, their
    // name takes that place.
    const struct {
        const char *logic, *text;
    } cases[] = {
        {R"({"logicType": "Kill", "amount": 5, "sourceUnit": "Wolves"})", "Wolves: defeat 5 enemies"},
        {R"({"logicType": "Kill", "amount": 5, "sourceUnit": "Wolves", "targetUnit": "Imps"})",
         "Wolves: defeat 5 Imps"},
        {R"({"logicType": "Bless", "amount": 5, "sourceUnit": "Druids"})", "Druids: bless 5 friends"},
    };
    for (const auto& [logic, text] : cases) {
        const Ref<Data::HuntContractDataObject> contract = New<Data::HuntContractDataObject>();
        contract->logic = Corbeline::DataObject::FromJSON<Data::HuntLogicDataObject>(logic);
        EXPECT_EQ(CreateDescription(*contract), text);
    }
}

}  // namespace
}  // namespace Brindlemark
