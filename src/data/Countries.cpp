/*
 * Builds the list of locations, each with a code, an English name and the name of its emoji
 * sprite. GetCountries unpacks the text table on its first call, has GetEmojiSpriteFromCountryCode
 * work out each flag from the code, and appends what GetCustomLocations returns. The finished list
 * is kept for the rest of the run, so later calls do no parsing.
 */
#include "data/Clan.h"

namespace {

// The code and the English name of each, in the order of the names.
constexpr std::string_view kCountries =
    "AF Afghanistan;AX Åland Islands;AL Albania;DZ Algeria;AS American Samoa;AD Andorra;AO Angola;"
    "AI Anguilla;AQ Antarctica;AG Antigua and Barbuda;AR Argentina;AM Armenia;AW Aruba;AU Australia;"
    "AT Austria;AZ Azerbaijan;BS Bahamas;BH Bahrain;BD Bangladesh;BB Barbados;BY Belarus;BE Belgium;"
    "BZ Belize;BJ Benin;BM Bermuda;BT Bhutan;BO Bolivia;BQ Bonaire, Sint Eustatius and Saba;"
    "BA Bosnia and Herzegovina;BW Botswana;BV Bouvet Island;BR Brazil;IO British Indian Ocean Territory;"
    "VG British Virgin Islands;BN Brunei;BG Bulgaria;BF Burkina Faso;BI Burundi;CV Cabo Verde;"
    "KH Cambodia;CM Cameroon;CA Canada;KY Cayman Islands;CF Central African Republic;TD Chad;CL Chile;"
    "CN China;CX Christmas Island;CC Cocos (Keeling) Islands;CO Colombia;KM Comoros;CG Congo;"
    "CK Cook Islands;CR Costa Rica;CI Côte d'Ivoire;HR Croatia;CU Cuba;CW Curaçao;CY Cyprus;CZ Czechia;"
    "CD Democratic Republic of the Congo;DK Denmark;DJ Djibouti;DM Dominica;DO Dominican Republic;"
    "EC Ecuador;EG Egypt;SV El Salvador;GQ Equatorial Guinea;ER Eritrea;EE Estonia;SZ Eswatini;"
    "ET Ethiopia;FK Falkland Islands (Malvinas);FO Faroe Islands;FJ Fiji;FI Finland;FR France;"
    "GF French Guiana;PF French Polynesia;TF French Southern Territories;GA Gabon;GM Gambia;GE Georgia;"
    "DE Germany;GH Ghana;GI Gibraltar;GR Greece;GL Greenland;GD Grenada;GP Guadeloupe;GU Guam;"
    "GT Guatemala;GG Guernsey;GN Guinea;GW Guinea-Bissau;GY Guyana;HT Haiti;"
    "HM Heard Island and McDonald Islands;HN Honduras;HK Hong Kong;HU Hungary;IS Iceland;IN India;"
    "ID Indonesia;IR Iran;IQ Iraq;IE Ireland;IM Isle of Man;IL Israel;IT Italy;JM Jamaica;JP Japan;"
    "JE Jersey;JO Jordan;KZ Kazakhstan;KE Kenya;KI Kiribati;KW Kuwait;KG Kyrgyzstan;LA Laos;LV Latvia;"
    "LB Lebanon;LS Lesotho;LR Liberia;LY Libya;LI Liechtenstein;LT Lithuania;LU Luxembourg;MO Macao;"
    "MG Madagascar;MW Malawi;MY Malaysia;MV Maldives;ML Mali;MT Malta;MH Marshall Islands;MQ Martinique;"
    "MR Mauritania;MU Mauritius;YT Mayotte;MX Mexico;FM Micronesia;MD Moldova;MC Monaco;MN Mongolia;"
    "ME Montenegro;MS Montserrat;MA Morocco;MZ Mozambique;MM Myanmar;NA Namibia;NR Nauru;NP Nepal;"
    "NL Netherlands;NC New Caledonia;NZ New Zealand;NI Nicaragua;NE Niger;NG Nigeria;NU Niue;"
    "NF Norfolk Island;KP North Korea;MK North Macedonia;MP Northern Mariana Islands;NO Norway;OM Oman;"
    "PK Pakistan;PW Palau;PS Palestine;PA Panama;PG Papua New Guinea;PY Paraguay;PE Peru;PH Philippines;"
    "PN Pitcairn;PL Poland;PT Portugal;PR Puerto Rico;QA Qatar;RE Réunion;RO Romania;RU Russia;RW Rwanda;"
    "BL Saint Barthélemy;SH Saint Helena, Ascension and Tristan da Cunha;KN Saint Kitts and Nevis;"
    "LC Saint Lucia;MF Saint Martin (French part);PM Saint Pierre and Miquelon;"
    "VC Saint Vincent and the Grenadines;WS Samoa;SM San Marino;ST Sao Tome and Principe;SA Saudi Arabia;"
    "SN Senegal;RS Serbia;SC Seychelles;SL Sierra Leone;SG Singapore;SX Sint Maarten (Dutch part);"
    "SK Slovakia;SI Slovenia;SB Solomon Islands;SO Somalia;ZA South Africa;"
    "GS South Georgia and the South Sandwich Islands;KR South Korea;SS South Sudan;ES Spain;LK Sri Lanka;"
    "SD Sudan;SR Suriname;SJ Svalbard and Jan Mayen;SE Sweden;CH Switzerland;SY Syria;TW Taiwan;"
    "TJ Tajikistan;TZ Tanzania;TH Thailand;TL Timor-Leste;TG Togo;TK Tokelau;TO Tonga;"
    "TT Trinidad and Tobago;TN Tunisia;TR Türkiye;TM Turkmenistan;TC Turks and Caicos Islands;TV Tuvalu;"
    "VI U.S. Virgin Islands;UG Uganda;UA Ukraine;AE United Arab Emirates;GB United Kingdom;"
    "US United States;UM United States Minor Outlying Islands;UY Uruguay;UZ Uzbekistan;VU Vanuatu;"
    "VA Vatican City;VE Venezuela;VN Vietnam;WF Wallis and Futuna;EH Western Sahara;YE Yemen;ZM Zambia;"
    "ZW Zimbabwe";

}  // namespace

const std::vector<LocationNameAndCode>& TeamLocations::GetCountries() {
    // The lambda runs once, even if several threads make the first call together, and callers may
    // hold on to the reference.
    static const std::vector<LocationNameAndCode> countries = [] {
        std::vector<LocationNameAndCode> all;
        // Entries are parted by semicolons because some names contain commas, such as "Bonaire,
        // Sint Eustatius and Saba".
        for (const std::string& country : Split(kCountries, ';')) {
            // The layout is fixed: two letters, a space, then the name, so "FR France" gives "FR"
            // and "France". An entry of fewer than three bytes would make substr(3) throw.
            const std::string code = country.substr(0, 2);
            // The fields are filled by position: code first, then name, then sprite.
            all.push_back({code, country.substr(3), GetEmojiSpriteFromCountryCode(code)});
        }
        // These come after all countries, outside the order of the names.
        for (LocationNameAndCode& location : GetCustomLocations())
            all.push_back(std::move(location));
        return all;
    }();
    return countries;
}

std::vector<LocationNameAndCode> TeamLocations::GetCustomLocations() {
    // The sprite is written out because "XX" is no country: worked out from its letters, it would
    // be the pair 1F1FD and 1F1FD.
    return {{"XX", "International", "1f30e"}};
}

std::string TeamLocations::GetEmojiSpriteFromCountryCode(std::string_view countryCode) {
    // Flags are two of the letters that Unicode has for them, from U+1F1E6 for A.
    std::string sprite;
    for (const char letter : countryCode) {
        // F is 5 after A, so 0xE6 + 5 = 0xEB, and R gives 0xF7: "FR" becomes 1F1EB and 1F1F7. Z
        // just fits with 0xFF. Only capitals A to Z work; for "a" the sum is 262, which the cast
        // cuts to 6.
        const auto place = static_cast<uint8_t>(0xE6 + letter - 'A');
        // Adds the leading digits that all these letters share, with a hyphen before each one but
        // the first. An empty code leaves the sprite empty.
        sprite += (sprite.empty() ? "1f1" : "-1f1") + HexText(ByteView(&place, 1));
    }
    return sprite;
}
