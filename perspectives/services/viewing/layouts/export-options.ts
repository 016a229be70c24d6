import type { Choice } from "#viewer";

const values = (list: string): Choice[] => list.split(" ").map((value) => ({ value, label: value }));

const labelled = (labels: Record<string, string>): Choice[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/** The lists that export dialogs offer, by their keys in a layout. The viewer words a label that repeats its value. */
export const exportOptionLists = {
  pageSizeOptions: values("original a3 a4 a5 letter legal"),
  isoOptions: labelled({
    none: "PDF Standard",
    a1a: "PDF/A-1a compatible",
    a1b: "PDF/A-1b compatible",
    a2b: "PDF/A-2b compatible",
    a2u: "PDF/A-2u compatible",
    a3a: "PDF/A-3a compatible",
    a3b: "PDF/A-3b compatible",
    a3u: "PDF/A-3u compatible",
    e: "PDF/E compatible",
  }),
  orientationOptions: values("original portrait landscape outputsize"),
  layerOptions: values("all visible none"),
  fontOptions: labelled({
    serif: "Serif",
    "sans-serif": "Sans-Serif",
    cursive: "Cursive",
    monospace: "Monospace",
  }),
  compressionOptions: values("jpg lzw packbits ccitt"),
  colorConversionOptions: values("original convertMonochrome convertGrayscale"),
  colorDepthOptions: values("force1bpp max4bpp force4bpp max8bpp force8bpp max24bpp force24bpp"),
  pageOutputOptions: values("all current range"),
};

export type OptionKey = keyof typeof exportOptionLists;

export const optionKeys = Object.keys(exportOptionLists) as OptionKey[];

/** The default list of a key; empty for a key that names none. */
export const defaultOptions = (key: string): Choice[] =>
  Object.hasOwn(exportOptionLists, key) ? exportOptionLists[key as OptionKey] : [];
