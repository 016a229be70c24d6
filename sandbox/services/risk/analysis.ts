/** A piece of personal information, or the category of sensitive information that a text falls into. */
export interface Finding {
  name: string;
  /** How much harm its disclosure can do, from 0 to 1. */
  score: number;
}

export interface Entity extends Finding {
  /** As it stands in the text. */
  text: string;
  value: string;
}

export const entitySets = ["contact", "financial", "identity"] as const;

export type EntitySet = (typeof entitySets)[number];

interface Detector extends Finding {
  set: EntitySet;
  pattern: RegExp;
  /** The normal form of a match; undefined when its check digits are wrong. */
  normalize?(text: string): string | undefined;
}

const compact = (text: string) => text.replace(/[\s()/-]/g, "");

/** Where matches overlap, the earlier detector wins. Repetitions are bounded, so the search takes linear time. */
const detectors: Detector[] = [
  {
    name: "URL",
    set: "contact",
    score: 0.2,
    pattern: /\b(?:https?:\/\/|www\.)[^\s<>"|]{0,2000}[\w/]/g,
  },
  {
    name: "Email",
    set: "contact",
    score: 0.5,
    pattern: /(?<![\w.+-])[\w.+-]{1,64}@(?:[a-z\d-]{1,63}\.){1,8}[a-z]{2,24}\b/gi,
    normalize: (text) => text.toLowerCase(),
  },
  {
    name: "IBAN",
    set: "financial",
    score: 0.8,
    pattern: /\b[A-Z]{2}\d\d(?:\s?[A-Z\d]{4}){2}(?:\s?\d{4}){0,5}(?:\s?\d{1,3})?\b/g,
    normalize: (text) => (passesMod97(compact(text)) ? compact(text) : undefined),
  },
  {
    name: "CreditCard",
    set: "financial",
    score: 0.9,
    pattern: /\b(?:[2-6]\d{3}(?:[\s-]?\d{4}){3}|3\d{3}[\s-]?\d{6}[\s-]?\d{4,5})\b/g,
    normalize: (text) => (passesLuhn(compact(text)) ? compact(text) : undefined),
  },
  { name: "SocialSecurityNumber", set: "identity", score: 0.9, pattern: /\b\d{3}-\d\d-\d{4}\b/g },
  {
    name: "BirthDate",
    set: "identity",
    score: 0.6,
    pattern: /(?<=\b(?:born(?: on)?|date of birth(?: is)?):?\s)\d{1,4}[./-]\d\d?[./-]\d{1,4}\b/gi,
  },
  {
    name: "Phone",
    set: "contact",
    score: 0.5,
    pattern: /(?<!\w)\+\d(?:[ ()/-]{0,2}\d){7,14}\b/g,
    normalize: compact,
  },
];

/** The personal information in a text, each value once. */
export function findEntities(text: string, sets: readonly EntitySet[]): Entity[] {
  const entities = new Map<string, Entity>();
  let rest = text;
  for (const { name, score, set, pattern, normalize } of detectors) {
    rest = rest.replace(pattern, (match) => {
      const value = normalize ? normalize(match) : match;
      if (value === undefined) return match;
      if (sets.includes(set)) entities.set(`${name} ${value}`, { name, score, text: match, value });
      return "|";
    });
  }
  return [...entities.values()];
}

const categories = {
  Health:
    "diagnosis diagnosed hospital injury medication physiotherapy prescription surgery therapy whiplash",
  Finances: "bankruptcy creditor debt income insolvency loan mortgage salary",
  "Criminal record": "arrested convicted conviction imprisonment probation prosecuted sentenced",
  Beliefs: "church mosque religion religious synagogue worship",
};

/** Each different keyword adds a quarter to its category's score. */
export function findCategories(text: string): Finding[] {
  return countKeywords(text, categories).map(({ name, count }) => ({ name, score: Math.min(count / 4, 1) }));
}

const commonWords = {
  en: "the and of to is that with for",
  de: "der die das und ist nicht mit für",
  fr: "le les et est une pour dans avec",
  es: "el los las una por para con está",
};

export function detectLanguage(text: string): string {
  const [best] = countKeywords(text, commonWords);
  return best && best.count > 1 ? best.name : "unknown";
}

export const wordsOf = (text: string): string[] => text.toLowerCase().match(/\p{L}+/gu) ?? [];

/** How many words of each list occur in the text; the list with the most first, and none without any. */
function countKeywords(text: string, lists: Record<string, string>) {
  const words = new Set(wordsOf(text));
  return Object.entries(lists)
    .map(([name, list]) => ({ name, count: list.split(" ").filter((word) => words.has(word)).length }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count);
}

function passesLuhn(digits: string): boolean {
  const sum = [...digits].reverse().reduce((total, digit, index) => {
    const value = Number(digit) * (index % 2 ? 2 : 1);
    return total + (value > 9 ? value - 9 : value);
  }, 0);
  return sum % 10 === 0;
}

function passesMod97(iban: string): boolean {
  const digits = [...iban.slice(4), ...iban.slice(0, 4)].map((character) => Number.parseInt(character, 36));
  return BigInt(digits.join("")) % 97n === 1n;
}
