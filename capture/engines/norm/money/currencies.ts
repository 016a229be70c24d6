/** The written forms of currencies. A currency's value is its ISO 4217 code. */
import { toLocale } from "../culture.ts";

/** The codes and their forms that are currencies wherever they stand, in upper case and without blanks. */
const forms: Record<string, string> = {
  AED: "",
  ARS: "",
  AUD: "A$ AU$",
  BGN: "ЛВ",
  BRL: "R$",
  CAD: "C$ CA$ CAN$",
  CHF: "SFR FRANKEN",
  CLP: "",
  CNY: "元 CN¥ RMB YUAN",
  COP: "",
  CZK: "KČ",
  DKK: "DKR",
  EGP: "",
  EUR: "€ EURO EUROS",
  GBP: "£",
  HKD: "HK$",
  HUF: "FT",
  IDR: "RP",
  ILS: "₪",
  INR: "₹",
  ISK: "",
  JPY: "¥ ￥ 円 JP¥ YEN",
  KRW: "₩",
  MXN: "MX$",
  MYR: "",
  NOK: "NKR",
  NZD: "NZ$",
  PHP: "₱",
  PLN: "ZŁ",
  RON: "LEI",
  RUB: "₽",
  SAR: "",
  SEK: "KR SKR",
  SGD: "S$",
  THB: "฿",
  TRY: "₺",
  TWD: "NT$",
  UAH: "₴ ГРН",
  USD: "$ US$ $US DOLLAR DOLLARS",
  VND: "₫",
  ZAR: "",
};

/** Forms that may mean something else in running text, as "FR" does in an IBAN. */
const otherForms: Record<string, string> = {
  CHF: "FR",
  DEM: "DM",
  GBP: "PFUND POUND POUNDS",
  INR: "RS",
  PLN: "ZŁOTY ZLOTY ZŁOTYCH",
  SEK: "KRONA KRONE KRONEN KRONER KRONOR",
  TRY: "TL",
  ZAR: "R",
};

const crowns = { DK: "DKK", IS: "ISK", NO: "NOK" };

/** Forms that several currencies share, with their meaning by region where it isn't the usual one. */
const regionalMeanings: Record<string, Record<string, string | undefined> | undefined> = {
  $: {
    AR: "ARS",
    AU: "AUD",
    CA: "CAD",
    CL: "CLP",
    CO: "COP",
    HK: "HKD",
    MX: "MXN",
    NZ: "NZD",
    SG: "SGD",
    TW: "TWD",
  },
  KR: crowns,
  KRONE: crowns,
  KRONEN: crowns,
  KRONER: crowns,
  RS: { LK: "LKR", MU: "MUR", NP: "NPR", PK: "PKR" },
  "¥": { CN: "CNY" },
  "￥": { CN: "CNY" },
};

export interface Translation {
  From: string;
  To: string;
}

export const currencyCodes = [
  ...new Set([...Object.keys(forms), ...Object.keys(otherForms), ...Intl.supportedValuesOf("currency")]),
];

const toPairs = (To: string, others = ""): Translation[] =>
  [To, ...(others.match(/\S+/g) ?? [])].map((From) => ({ From, To }));

/** Those to look for in running text. */
export const commonTranslations = Object.entries(forms).flatMap(([code, others]) => toPairs(code, others));

const pairs = currencyCodes.flatMap((code) =>
  toPairs(code, `${forms[code] ?? ""} ${otherForms[code] ?? ""}`),
);

/** The list at index n holds the forms of n + 1 characters. */
export const Translations: Translation[][] = Array.from(
  { length: Math.max(...pairs.map(({ From }) => From.length)) },
  (_, index) => pairs.filter(({ From }) => From.length === index + 1),
);

const regionOf = (locales: readonly string[]) => toLocale(locales[0])?.maximize().region ?? "";

/** Whether a text in capitals has the form. Only South Africa's "R" are rands: elsewhere, "R-20417" is no amount. */
export const hasForm = (text: string, { From }: Translation, locales: readonly string[]): boolean =>
  text.includes(From) && (From !== "R" || regionOf(locales) === "ZA");

/** The code of a written form where the first of the locales is at home. */
export const translate = ({ From, To }: Translation, locales: readonly string[]): string =>
  regionalMeanings[From]?.[regionOf(locales)] ?? To;
