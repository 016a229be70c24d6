import { tableIn } from "#pdf";
import { readWasm } from "./page.ts";

type Subsetter = Record<
  | "_initialize"
  | "malloc"
  | "free"
  | "hb_blob_create"
  | "hb_blob_destroy"
  | "hb_blob_get_data"
  | "hb_blob_get_length"
  | "hb_face_create"
  | "hb_face_destroy"
  | "hb_face_reference_blob"
  | "hb_set_add"
  | "hb_subset_input_create_or_fail"
  | "hb_subset_input_destroy"
  | "hb_subset_input_set"
  | "hb_subset_input_set_flags"
  | "hb_subset_input_unicode_set"
  | "hb_subset_or_fail",
  (...parameters: number[]) => number
> & { memory: { buffer: ArrayBuffer } };

/** HarfBuzz has no wrapper for this part. */
const { instance } = await WebAssembly.instantiate(await readWasm("harfbuzzjs/dist/harfbuzz-subset.wasm"));
const harfbuzz = instance.exports as Subsetter;
harfbuzz._initialize();

const WRITABLE = 2;
const NO_HINTING = 0x1;
const NO_LAYOUT_CLOSURE = 0x200;
const DROPPED_TABLES = 3;

const tagOf = (name: string) => Buffer.from(name).readUInt32BE();
/** For letters that change beside others, which PDFium doesn't do. */
const LAYOUT = ["GSUB", "GPOS", "GDEF"].map(tagOf);
/** Only East Asian fonts have their letters there. */
const OUTLINES = tagOf("CFF ");

/** In the settings of an East Asian font. */
const [LONG_NUMBER, NUMBERS, GLYPHS] = [29, 15, 17];

/** The font without all other letters. */
export function subsetFont(font: Uint8Array, letters: Iterable<string>): Buffer {
  const start = harfbuzz.malloc(font.length);
  new Uint8Array(harfbuzz.memory.buffer).set(font, start);
  const source = harfbuzz.hb_blob_create(start, font.length, WRITABLE, 0, 0);
  const face = harfbuzz.hb_face_create(source, 0);
  const input = harfbuzz.hb_subset_input_create_or_fail();
  harfbuzz.hb_subset_input_set_flags(input, NO_HINTING | NO_LAYOUT_CLOSURE);
  const dropped = harfbuzz.hb_subset_input_set(input, DROPPED_TABLES);
  for (const tag of LAYOUT) harfbuzz.hb_set_add(dropped, tag);
  const kept = harfbuzz.hb_subset_input_unicode_set(input);
  for (const letter of letters) harfbuzz.hb_set_add(kept, letter.codePointAt(0) ?? 0);
  const subset = harfbuzz.hb_subset_or_fail(face, input);
  const result = harfbuzz.hb_face_reference_blob(subset);
  const place = harfbuzz.hb_blob_get_data(result, 0);
  const copy = Buffer.from(harfbuzz.memory.buffer.slice(place, place + harfbuzz.hb_blob_get_length(result)));
  for (const blob of [result, source]) harfbuzz.hb_blob_destroy(blob);
  for (const one of [subset, face]) harfbuzz.hb_face_destroy(one);
  harfbuzz.hb_subset_input_destroy(input);
  harfbuzz.free(start);
  renumber(copy);
  return copy;
}

/**
 * PDFium writes the places of letters in a font. Other readers look for the numbers that an East Asian font gives them, so
 * these become the same.
 */
function renumber(font: Buffer): void {
  const outlines = tableIn(font, OUTLINES);
  if (!outlines) return;
  const table = Buffer.from(outlines.buffer, outlines.byteOffset, outlines.length);
  /** Where a list of the table ends, and its last item starts. */
  const passList = (at: number) => {
    const [count, size] = [table.readUInt16BE(at), table.readUInt8(at + 2)];
    const items = at + 2 + (count + 1) * size;
    const offset = (index: number) => items + table.readUIntBE(at + 3 + index * size, size);
    return { end: offset(count), last: offset(count - 1) };
  };
  const names = passList(table.readUInt8(2));
  const settings = passList(names.end);
  const placeOf = (setting: number) => {
    for (let at = settings.last; at + 5 < settings.end; at++)
      if (table[at] === LONG_NUMBER && table[at + 5] === setting) return table.readUInt32BE(at + 1);
    throw new Error("The font has an unknown form");
  };
  const others = table.readUInt16BE(placeOf(GLYPHS)) - 2;
  const numbers = placeOf(NUMBERS);
  // One range, from 1 on.
  if (others < 256) table.set([1, 0, 1, others], numbers);
  else table.set([2, 0, 1, others >> 8, others & 255], numbers);
}
