import { createElement, type ReactNode } from "react";
import viewerTexts from "#locales/viewer.en.json";
import markupTexts from "#locales/viewer-markups.en.json";
import { pageGlobals, regexMatches, vLogger } from "#viewer/services";

const defaultMessages = { ...viewerTexts, ...markupTexts };

export type MessageId = keyof typeof defaultMessages;
type Messages = Record<string, string>;
type Values = Record<string, string | number>;

export interface MessageFormatter {
  locale: string;
  /** In which its language is written. */
  direction: "ltr" | "rtl";
  /** Resolves once the locale's texts are there, also if they can't be loaded. Until then texts are English. */
  loaded: Promise<void>;
  /** The text with its `{placeholders}` filled in. */
  formatMessage(id: MessageId, values?: Values): string;
  /** The same for a text with the tags of `messageTags`. */
  formatRichMessage(id: MessageId, values?: Values): ReactNode[];
  /** For texts of a layout document, which are either a message id or the text itself. */
  formatLabel(idOrText: string): string;
}

const locales = "ar ca cs da de en es fi fr he it ja kk ko nl no pl pt ru sv tr uk zh-CN zh-TW zh".split(" ");
const translationFiles = import.meta.glob<Messages>(["../../locales/viewer*.json", "!**/*.en.json"], {
  import: "default",
});

const messageTags = {
  b: (chunks: string, key: number) => createElement("b", { key }, chunks),
  p: (chunks: string, key: number) => createElement("p", { key }, chunks),
};

/**
 * The page's forced locale, else the browser's. A text without a translation is English. `messages` fills once the
 * locale's files have loaded.
 */
export function resolveViewerLocale(log = true): {
  intl: MessageFormatter;
  locale: string;
  messages: Messages;
} {
  const forced = pageGlobals.___NY_VIEWER_LOCALE___;
  const preferred = forced || globalThis.navigator?.language || "en";
  let locale = normalizeLocale(preferred);
  if (log && forced) vLogger.warn("Locale forced to", locale);
  else if (log) vLogger.info(`Auto-detected browser locale as [${preferred}]`);
  if (!locales.includes(locale)) {
    vLogger.warn(`Unable to find translations for locale [${locale}]. Will use [en-US] translations.`);
    locale = "en";
  }
  const messages: Messages = {};
  const loaded = loadMessages(locale, messages);
  return { intl: createFormatter(locale, messages, loaded), locale, messages };
}

async function loadMessages(locale: string, messages: Messages): Promise<void> {
  const ending = `.${locale === "zh" ? "zh-CN" : locale}.json`;
  const files = Object.entries(translationFiles).filter(([path]) => path.endsWith(ending));
  try {
    Object.assign(messages, ...(await Promise.all(files.map(([, load]) => load()))));
  } catch (error) {
    vLogger.error(`Unable to load translations for locale [${locale}]`, error);
  }
}

function normalizeLocale(locale: string): string {
  if (locale.startsWith("zh")) return ["zh-CN", "zh-MY", "zh-SG"].includes(locale) ? "zh-CN" : "zh-TW";
  const [language = ""] = locale.toLowerCase().split(/[-_]/);
  // Browsers name the two written forms of Norwegian.
  return ["nb", "nn"].includes(language) ? "no" : language;
}

function createFormatter(locale: string, messages: Messages, loaded: Promise<void>): MessageFormatter {
  const formatLabel = (id: string) =>
    [messages, defaultMessages as Messages].find((texts) => Object.hasOwn(texts, id))?.[id] ?? id;
  const fill = (text: string, values: Values = {}) =>
    text.replace(/\{(\w+)\}/g, (placeholder, name: string) => String(values[name] ?? placeholder));
  return {
    locale,
    direction: ["ar", "he"].includes(locale) ? "rtl" : "ltr",
    loaded,
    formatLabel,
    formatMessage: (id, values) => fill(formatLabel(id), values),
    formatRichMessage: (id, values) =>
      regexMatches(/<(b|p)>(.*?)<\/\1>|(?:(?!<[bp]>).)+/gs, formatLabel(id)).map(
        ([text, tag, chunks = ""], key) =>
          tag === "b" || tag === "p" ? messageTags[tag](fill(chunks, values), key) : fill(text, values),
      ),
  };
}
