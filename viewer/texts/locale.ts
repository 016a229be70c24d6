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
  /** The text with its `{placeholders}` filled in. */
  formatMessage(id: MessageId, values?: Values): string;
  /** The same for a text with the tags of `messageTags`. */
  formatRichMessage(id: MessageId, values?: Values): ReactNode[];
  /** For texts of a layout document, which are either a message id or the text itself. */
  formatLabel(idOrText: string): string;
}

const locales = "ar ca cs da de en es fi fr he it ja kk ko nl no pl pt ru sv tr uk zh-CN zh-TW zh".split(" ");
const translationFiles = import.meta.glob<Messages>(["../../locales/viewer*.json", "!**/*.en.json"], {
  eager: true,
  import: "default",
});

const messageTags = {
  b: (chunks: string, key: number) => createElement("b", { key }, chunks),
  p: (chunks: string, key: number) => createElement("p", { key }, chunks),
};

/** The page's forced locale, else the browser's. A text without a translation is English. */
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
  const files = Object.entries(translationFiles).filter(([path]) => path.endsWith(`.${locale}.json`));
  const messages: Messages = Object.assign({}, ...files.map(([, texts]) => texts));
  return { intl: createFormatter(locale, messages), locale, messages };
}

function normalizeLocale(locale: string): string {
  if (!locale.startsWith("zh")) return locale.slice(0, 2).toLowerCase();
  return ["zh-CN", "zh-MY", "zh-SG"].includes(locale) ? "zh-CN" : "zh-TW";
}

function createFormatter(locale: string, messages: Messages): MessageFormatter {
  const texts = new Map(Object.entries({ ...defaultMessages, ...messages }));
  const formatLabel = (id: string) => texts.get(id) ?? id;
  const fill = (text: string, values: Values = {}) =>
    text.replace(/\{(\w+)\}/g, (placeholder, name: string) => String(values[name] ?? placeholder));
  return {
    locale,
    formatLabel,
    formatMessage: (id, values) => fill(formatLabel(id), values),
    formatRichMessage: (id, values) =>
      regexMatches(/<(b|p)>(.*?)<\/\1>|(?:(?!<[bp]>).)+/gs, formatLabel(id)).map(
        ([text, tag, chunks = ""], key) =>
          tag === "b" || tag === "p" ? messageTags[tag](fill(chunks, values), key) : fill(text, values),
      ),
  };
}
