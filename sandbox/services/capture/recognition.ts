/*
 * Finds out which type of document an item is, extracts its fields, checks them, and learns from
 * values that a user has corrected or confirmed. `readItem` turns the pages into rows, on which
 * classification, extraction and learning all work. What is learned is kept in the context's
 * `types`, so one request can change the results of later ones. UimData is both the result of an
 * extraction and the input for learning and validation, so its form must suit both directions.
 */
import { randomUUID } from "node:crypto";
import { type Box, type Line, POINTS_PER_INCH, readLines, scaleBox } from "#sandbox/documents";
import { asFields, type Fields, isFields, optionalList } from "#sandbox/kernel";
import { type DocumentType, type DocumentTypes, definitionsOf } from "./document-types.ts";
import {
  type CaptureService,
  ItemFailure,
  isSwitchedOn,
  PAGE_DPI,
  type RequestItem,
  type ServiceContext,
  sourcePages,
  textSetting,
} from "./envelope.ts";
import { extract } from "./extraction/extract.ts";
import { likeness, titleOf, wordsOf } from "./extraction/kinds.ts";
import { learn } from "./extraction/learning.ts";
import type { Example, FieldDefinition, Found, Row } from "./extraction/model.ts";
import { localeOf, normalize } from "./extraction/notation.ts";
import { rowsOf } from "./extraction/rows.ts";
import { valuePatterns } from "./extraction/vocabulary.ts";
import { toPixels } from "./imaging.ts";

/**
 * The resolution of `locationRect`, both when it is handed out and when it comes back in
 * `learnFrom`. If the two differed, lessons would point to the wrong places.
 */
const LOCATION_DPI = 96;

/** Share of words that a page must have in common with a learned one. */
const MIN_RESEMBLANCE = 0.5;

/** Share of a type's plain fields that must be found. */
const MIN_FOUND = 0.5;

/** The services that classify documents and extract their values. */
export const recognitionServices: Record<string, CaptureService> = {
  // An empty name says that no type fits.
  async classify(item, context) {
    const { rows } = await readItem(item, context);
    return { values: { DocumentTypeName: classify(rows, context.types)?.name ?? "" } };
  },

  classifyextractdocument: extractDocument,

  extractdocument: extractDocument,

  async learning(item, context) {
    learnFrom(
      uimDataOf(item),
      (await readItem(item, context)).rows,
      requireType(item, context.types),
      context.types,
    );
    return {};
  },

  // Checks only the given values, without reading any page.
  async uimdata(item, { types }) {
    const command = textSetting(item, "Command");
    if (command.toLowerCase() !== "validate")
      throw new ItemFailure(`The sandbox has no command "${command}". Use Validate`);
    return { values: { UimData: validate(uimDataOf(item), definitionsOf(requireType(item, types))) } };
  },
};

/**
 * A type that the request names must exist, or the item fails. If none is named and none fits, the
 * result has an empty `docType`, no nodes, and `needsValidation` set.
 */
async function extractDocument(item: RequestItem, context: ServiceContext) {
  const { types, languages } = context;
  const { pages, rows } = await readItem(item, context);
  const type = typeNameOf(item) ? requireType(item, types) : classify(rows, types);
  // Values that come with the request are learned first, since the extraction below asks for what
  // is known about the type.
  if (type && item.settings.get("uimdata")) learnFrom(uimDataOf(item), rows, type, types);
  const definitions = type ? definitionsOf(type) : [];
  const found = type && extract(rows, definitions, types.learned(type));
  const locale = localeOf(rows, languages);
  // A value that wasn't found keeps its `arrayIndex`, with an empty text and no rectangle, so the
  // values after it don't move up.
  const nodeList = definitions.map(({ name, isColumn, valueType }) => ({
    name,
    isArray: isColumn,
    indexFieldType: valueType,
    data: (found?.get(name) ?? []).map((value, arrayIndex) => ({
      arrayIndex,
      value: value ? normalize(value.text, valueType, locale) : "",
      pageId: value?.page ?? 0,
      locationRect: value ? toPixels(value.box, LOCATION_DPI) : null,
    })),
  }));
  const uimData = { docType: type?.name ?? "", extractionId: randomUUID(), locale, nodeList };
  return {
    values: {
      DocumentTypeName: uimData.docType,
      UimData: validate(uimData, definitions),
      ClassificationPageIds: pages.map(() => randomUUID()),
      ...(isSwitchedOn(item, "ReturnOcrOutput") && { FullPageOcrData: pages.map(ocrDataOf) }),
    },
  };
}

async function readItem(
  item: RequestItem,
  { files }: ServiceContext,
): Promise<{ pages: Line[][]; rows: Row[] }> {
  const pages = await Promise.all(
    (await sourcePages(item, files)).map(({ path, index }) => readLines(path, index)),
  );
  // `flatMap` passes the index as the second argument of `rowsOf`. A row's page is thus its
  // position among all pages of the item, counted from 0, and not its index within a file.
  // `pageId` carries the same number.
  return { pages, rows: pages.flatMap(rowsOf) };
}

/**
 * Learned examples decide first. Only if no type resembles the page enough are the fields of every
 * type extracted and counted, which takes more work.
 */
function classify(rows: Row[], types: DocumentTypes): DocumentType | undefined {
  const [words, title] = [wordsOf(rows), titleOf(rows)];
  // A sender's invoices and credit memos have most words in common, so the title decides between them.
  const resemblance = (example: Example) => {
    const share = likeness(example.words, words);
    // Below the minimum, an equal title doesn't help: a share of 0.4 counts as 0. Above it, the
    // title outweighs the words: 0.6 with the same title gives 1.6 and beats 0.9 with another.
    return share < MIN_RESEMBLANCE ? 0 : share + Number(example.title === title);
  };
  // The sort is stable and the last one is taken, so of types with equal scores the later in the
  // list wins.
  const best = (least: number, score: (type: DocumentType) => number) =>
    types
      .list()
      .map((type) => ({ type, score: score(type) }))
      .filter(({ score }) => score >= least)
      .sort((a, b) => a.score - b.score)
      .at(-1)?.type;
  // Counts the plain fields whose first value was found: two of four give 0.5, which is just
  // enough. For a type without plain fields, 0 / 0 is NaN, which fails the comparison with the
  // minimum, so such a type isn't chosen.
  const foundShare = (type: DocumentType) => {
    const fields = definitionsOf(type).filter(({ isColumn }) => !isColumn);
    return (
      [...extract(rows, fields, types.learned(type)).values()].filter(([value]) => value).length /
      fields.length
    );
  };
  // The 0 stands for types without examples, for which `Math.max` would otherwise give minus
  // infinity.
  return (
    best(MIN_RESEMBLANCE, (type) => Math.max(0, ...types.learned(type).examples.map(resemblance))) ??
    best(MIN_FOUND, foundShare)
  );
}

function typeNameOf(item: RequestItem): string {
  const uimData = item.settings.get("uimdata");
  // An empty setting falls through to the next source, and the type within UimData comes last.
  return (
    textSetting(item, "DocumentTypeName") ||
    textSetting(item, "DocumentType") ||
    String((isFields(uimData) && uimData.docType) || "")
  );
}

function requireType(item: RequestItem, types: DocumentTypes): DocumentType {
  const name = typeNameOf(item);
  // The name must match exactly, including its case.
  const type = types.list().find((type) => type.name === name);
  if (!type) throw new ItemFailure(`There is no document type "${name}"`);
  return type;
}

function uimDataOf({ settings }: RequestItem): Fields {
  return asFields(settings.get("uimdata"), "UimData");
}

function nodesOf(uimData: Fields): { node: Fields; data: Fields[] }[] {
  return optionalList(uimData, "nodeList").map((given) => {
    const node = asFields(given, "A node");
    return { node, data: optionalList(node, "data").map((value) => asFields(value, "A node's value")) };
  });
}

/**
 * Each field teaches one value at most: the first that has both a text and a rectangle. For a
 * column, that is its topmost filled entry.
 */
function learnFrom(uimData: Fields, rows: Row[], type: DocumentType, types: DocumentTypes): void {
  const values = new Map<unknown, Found>();
  for (const { node, data } of nodesOf(uimData)) {
    const { value, pageId, locationRect } =
      data.find(({ value, locationRect }) => value && isFields(locationRect)) ?? {};
    // Fields without such a value are left out of the map that `learn` gets.
    if (!locationRect) continue;
    // Back from pixels to points. As `toPixels` has rounded, the box can be slightly off from the
    // words it came from.
    const box = scaleBox(locationRect as Box, POINTS_PER_INCH / LOCATION_DPI);
    values.set(node.name, { text: String(value), page: Number(pageId), box });
  }
  types.keepLearned(type, learn(rows, definitionsOf(type), values, types.learned(type)));
}

/** Sets each value's `fieldError`, and `needsValidation`. */
function validate(uimData: Fields, definitions: FieldDefinition[]): Fields {
  // Builds new nodes and leaves the given ones unchanged. A node that no definition names is kept,
  // without an error.
  const nodeList = nodesOf(uimData).map(({ node, data }) => {
    const field = definitions.find(({ name }) => name === node.name);
    const check = (entry: Fields) => {
      const message = field && problemWith(String(entry.value ?? "").trim(), field);
      return { ...entry, fieldError: message ? { message } : null };
    };
    return { ...node, data: data.map(check) };
  });
  const hasErrors = nodeList.some(({ data }) => data.some(({ fieldError }) => fieldError));
  // Without definitions nothing could be checked, so a person has to look at the document.
  return { ...uimData, nodeList, needsValidation: hasErrors || !definitions.length };
}

/**
 * The order of the checks matters: 2.12554 also fits the pattern for numbers, so the missing
 * separator must be noticed before that pattern is tried.
 */
function problemWith(value: string, { valueType, isRequired }: FieldDefinition): string | undefined {
  if (!value) return isRequired ? "A value is required." : undefined;
  // Of 2,125.54, OCR has lost the comma.
  if (valueType === "Number" && /^-?[1-9]\d{0,2}\.\d{5}$/.test(value))
    return "The value may lack a separator.";
  // The match must cover the whole value, since the patterns also find a number or date within a
  // longer text.
  if (valueType === "String" || valuePatterns[valueType].exec(value)?.[0] === value) return undefined;
  return valueType === "Number" ? "The value is not a number." : "The value is not a date.";
}

/** A page's characters in reading order. A separator has no width, and stands at the end of its word. */
function ocrDataOf(lines: Line[]) {
  const characters = lines.flatMap(({ words }) =>
    words.flatMap((word, index) => {
      const isLineSeparator = index === words.length - 1;
      // An empty box at the word's right edge: a word from 10 to 15 has its separator at 15.
      const end = toPixels({ ...word.box, left: word.box.left + word.box.width, width: 0 }, PAGE_DPI);
      return [
        ...word.characters.map(({ value, box }) => ({
          value,
          rectangle: toPixels(box, PAGE_DPI),
          isWordSeparator: false,
          isLineSeparator: false,
        })),
        {
          value: isLineSeparator ? "\n" : " ",
          rectangle: end,
          isWordSeparator: !isLineSeparator,
          isLineSeparator,
        },
      ];
    }),
  );
  // The rectangles here are in `PAGE_DPI`, unlike `locationRect`, so the resolution is handed out
  // with them.
  return { resolution: { horizontal: PAGE_DPI, vertical: PAGE_DPI }, characters };
}
