/**
 * Builds the options of a currency field from the platform's own data, or from a fixed list of
 * codes if that data can't be had. The first call decides which, and its result is kept in
 * `options` for later calls.
 */
interface CurrencyOption {
  /** The ISO 4217 code. */
  readonly value: string;
  readonly label: string;
}

/** The circulating currencies, for platforms without `Intl.supportedValuesOf` or `Intl.DisplayNames`. */
const FALLBACK_CURRENCY_CODES = `
  AED AFN ALL AMD ANG AOA ARS AUD AWG AZN BAM BBD BDT BGN BHD BIF BMD BND BOB BRL BSD BTN BWP BYN BZD
  CAD CDF CHF CLP CNY COP CRC CUP CVE CZK DJF DKK DOP DZD EGP ERN ETB EUR FJD FKP GBP GEL GHS GIP GMD
  GNF GTQ GYD HKD HNL HRK HTG HUF IDR ILS INR IQD IRR ISK JMD JOD JPY KES KGS KHR KMF KPW KRW KWD KYD
  KZT LAK LBP LKR LRD LSL LYD MAD MDL MGA MKD MMK MNT MOP MRU MUR MVR MWK MXN MYR MZN NAD NGN NIO NOK
  NPR NZD OMR PAB PEN PGK PHP PKR PLN PYG QAR RON RSD RUB RWF SAR SBD SCR SDG SEK SGD SHP SLE SOS SRD
  SSP STN SYP SZL THB TJS TMT TND TOP TRY TTD TWD TZS UAH UGX USD UYU UZS VES VND VUV WST XAF XCD XOF
  XPF YER ZAR ZMW ZWL
`
  .trim()
  .split(/\s+/);

let options: readonly CurrencyOption[] | undefined;

export const CurrencyService = {
  /** Labeled "<code> - <name>" in the user's language. The list is built once per page. */
  getCurrencyOptions(): readonly CurrencyOption[] {
    // The fallback has no names, so a label there is the bare code: "CHF" and not "CHF - Schweizer
    // Franken".
    options ??= platformOptions() ?? FALLBACK_CURRENCY_CODES.map((value) => ({ value, label: value }));
    return options;
  },
};

function platformOptions(): CurrencyOption[] | undefined {
  try {
    const language = globalThis.navigator?.language || "en";
    // With `fallback: "none"`, `of` returns `undefined` for a code without a name. The default
    // would return the code, and the label would read "XYZ - XYZ".
    const names = new Intl.DisplayNames([language], { type: "currency", fallback: "none" });
    return Intl.supportedValuesOf("currency").map((value) => {
      const name = names.of(value);
      return { value, label: name ? `${value} - ${name}` : value };
    });
  } catch {
    return undefined;
  }
}
