#pragma once

#include "tools/inspector/PropertyRows.h"

// Rows that show and change an object's fields, for developers:
//
//     Ref<UIModel> model = New<UIModel>(camera, kCameraFields);
//     New<UIPercentagePropertyButton>(list, "Size", "Size", FieldOf(model, "m_size"), 1, 20);

class UIIntPropertyButton final : public UINumberRow {
  public:
    TYPE_NAME(UIIntPropertyButton)
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   int min, int max);
};

/// With three decimals.
class UIFloatPropertyButton final : public UINumberRow {
  public:
    TYPE_NAME(UIFloatPropertyButton)
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   float min, float max);
};

/// Changes the field while it is dragged.
class UIPercentagePropertyButton final : public UINumberRow {
  public:
    TYPE_NAME(UIPercentagePropertyButton)
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   float min, float max, InspectorCanvases canvases = {});
};

/// The number under a key of a table.
class UIHashtableFloatPropertyButton final : public UINumberRow {
  public:
    TYPE_NAME(UIHashtableFloatPropertyButton)
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue table,
                   const std::string& key, float min, float max);
};

/// A switch. A tap turns it, and so does a short drag; dragged back it stays as it was.
class UIBoolPropertyButton final : public UIPropertyRow {
  public:
    TYPE_NAME(UIBoolPropertyButton)
    /// The labels are those for off and on.
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   std::vector<std::string> valueLabels);
    void OnTouchMove(QLTouch* touch, bool inside) override;
    void OnTouchRelease(QLTouch* touch, bool inside) override;

  protected:
    void OnTap() override;
    void OnValueDragStart() override;
    std::string ValueText() override;

  private:
    bool IsOn() { return GetValue().Get<bool>(); }
    std::vector<std::string> m_valueLabels;
    float m_position = 0;  ///< on from the middle, 0.5, on
    bool m_candidate = false;
};

class UIStringPropertyButton final : public UITextRow {
  public:
    TYPE_NAME(UIStringPropertyButton)
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value) {
        UITextRow::Construct(parent, tag, label, std::move(value));
    }
};

/// One of a list of texts.
class UIStringArrayEditButton final : public UITextRow {
  public:
    TYPE_NAME(UIStringArrayEditButton)
    void Construct(UIComponent* parent, const std::string& tag, EditedValue list, int index);
};

class UIBoolArrayEditorPropertyButton final : public UIPageRow {
  public:
    TYPE_NAME(UIBoolArrayEditorPropertyButton)
    using UIPageRow::Construct;

  protected:
    int RowCount() override;
    void AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) override;
};

class UIStringArrayEditorPropertyButton final : public UIPageRow {
  public:
    TYPE_NAME(UIStringArrayEditorPropertyButton)
    using UIPageRow::Construct;

  protected:
    int RowCount() override;
    void AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) override;
};

/// Whether a list of texts holds an option.
class UIStringListSelectorButton final : public UIPropertyRow {
  public:
    TYPE_NAME(UIStringListSelectorButton)
    void Construct(UIComponent* parent, const std::string& tag, EditedValue list, std::string option,
                   const std::string& optionLabel);
    void OnValueChange(const Any& newValue, const Any& oldValue) override { Draw(); }
    void Highlight(bool value) override;
    void DrawHandler(UIComponent* c) override;
    bool IsSelected();

  protected:
    void OnTap() override;
    std::string ValueText() override { return {}; }

  private:
    std::string m_option;
};

/// Chooses any of the options.
class UIStringListSelectorPropertyButton final : public UIPageRow {
  public:
    TYPE_NAME(UIStringListSelectorPropertyButton)
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue list,
                   InspectorCanvases canvases, std::vector<std::string> options,
                   std::vector<std::string> optionLabels);

  protected:
    int RowCount() override { return static_cast<int>(m_options.size()); }
    void AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) override;

  private:
    std::vector<std::string> m_options, m_optionLabels;
};

/// What can be chosen for a field, and how it reads.
struct InspectorChoice {
    std::string label;
    Any value;
};

/// Takes a candidate over and leads back.
class UIArraySelectionButton final : public UIPropertyRow {
  public:
    TYPE_NAME(UIArraySelectionButton)
    void Construct(UIComponent* parent, const std::string& tag, EditedValue value, InspectorCanvases canvases,
                   InspectorChoice choice);

  protected:
    void OnTap() override;
    std::string ValueText() override { return m_choice.label; }

  private:
    InspectorChoice m_choice;
};

/// Chooses one of several values.
class UIArrayPropertyButton final : public UIPageRow {
  public:
    TYPE_NAME(UIArrayPropertyButton)
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   InspectorCanvases canvases, std::vector<InspectorChoice> values);

  protected:
    int RowCount() override { return static_cast<int>(m_values.size()); }
    void AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) override;
    std::string ValueText() override;

  private:
    std::vector<InspectorChoice> m_values;
};

/// The frame of a popup that sets a value; it closes with Close().
class UIListPropertySelectionPopup : public UIScrollableCanvas {
  public:
    TYPE_NAME(UIListPropertySelectionPopup)
    void Construct(EditedValue value);
    void Close() { Destroy(); }

    Handle<UIScrollableCanvas> m_scrollableCanvas;
    Handle<UIComponent> m_verticalArea, m_upperLeftArea;

  protected:
    Dropped<EditedValue> m_edited{Self()};
};

/// Has the value chosen in a popup, which `open` makes.
class UIListPropertyButton final : public UIPropertyRow {
  public:
    TYPE_NAME(UIListPropertyButton)
    using Open = std::function<void(const EditedValue&)>;
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   Open open);

  protected:
    void OnTap() override;

  private:
    Open m_open;
};

/// Edits a table of lists of texts: their common length, and each list.
class UIHashtableArrayPropertyButton final : public UIPageRow {
  public:
    TYPE_NAME(UIHashtableArrayPropertyButton)
    /// The length is read off the list under the key.
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue table,
                   InspectorCanvases canvases, std::string key);

    class UIArrayLengthButton final : public UINumberRow {
      public:
        TYPE_NAME(UIArrayLengthButton)
        void Construct(UIComponent* parent, EditedValue table, const std::string& key, int min, int max);
    };

    class UIHashtableStringArrayEditButton final : public UITextRow {
      public:
        TYPE_NAME(UIHashtableStringArrayEditButton)
        void Construct(UIComponent* parent, EditedValue list, int index);
    };

    class UIStringArrayEditorButton final : public UIPageRow {
      public:
        TYPE_NAME(UIStringArrayEditorButton)
        void Construct(UIComponent* parent, EditedValue table, InspectorCanvases canvases,
                       const std::string& key);

      protected:
        int RowCount() override;
        void AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) override;
        std::string ValueText() override;
    };

  protected:
    int RowCount() override;
    void AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) override;

  private:
    std::string m_key;
};
