import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import { applyToPoint, type Matrix } from "#base/matrix";

export const objectTypes = { text: 1, path: 2, image: 3, form: 5 };
/** How a text is drawn that only searches are to find. */
export const invisible = 3;

/** PDFium's C interface. Documents, pages and objects are handles, and 0 stands for a failure. */
export class Engine {
  /** Without the library's checks, which take ten times as long. */
  readonly fast: Record<keyof WrappedPdfiumModule, (...parameters: number[]) => number>;
  /** Where PDFium writes its results, with room for twelve doubles. */
  readonly output: number;
  /** Where pages are drawn. */
  #pixels = { start: 0, length: 0 };
  #floats = new Float32Array();
  #doubles = new Float64Array();

  constructor(readonly api: WrappedPdfiumModule) {
    api.PDFiumExt_Init();
    this.fast = api.pdfium.wasmExports as unknown as Engine["fast"];
    this.output = api.pdfium.wasmExports.malloc(96);
  }

  /** Replaced whenever it grows, so don't keep it. */
  get memory(): Uint8Array<ArrayBuffer> {
    return (this.api.pdfium as unknown as { HEAPU8: Uint8Array<ArrayBuffer> }).HEAPU8;
  }

  /** What is at `output`. Like the memory, it may be replaced by the next call. */
  get floats(): Float32Array {
    if (this.#floats.buffer !== this.memory.buffer)
      this.#floats = new Float32Array(this.memory.buffer, this.output, 24);
    return this.#floats;
  }

  get doubles(): Float64Array {
    if (this.#doubles.buffer !== this.memory.buffer)
      this.#doubles = new Float64Array(this.memory.buffer, this.output, 12);
    return this.#doubles;
  }

  /** Up to six numbers that `write` puts at the address that it is given, one after the other. */
  numbers(type: "int" | "float" | "double", write: (output: number) => unknown) {
    this.doubles.fill(0);
    write(this.output);
    const integers = () => new Int32Array(this.memory.buffer, this.output, 6);
    const written = type === "int" ? integers() : type === "float" ? this.floats : this.doubles;
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = written;
    return [a, b, c, d, e, f] as const;
  }

  /** The caller frees it. */
  allocate(length: number): number {
    const start = this.api.pdfium.wasmExports.malloc(length);
    if (!start) throw new PdfError("too large");
    return start;
  }

  /** Room for a picture, which the next one takes over. Fresh memory for each would take longer than most drawings. */
  allocatePixels(length: number): number {
    if (this.#pixels.length < length) {
      this.free(this.#pixels.start);
      this.#pixels = { start: 0, length: 0 };
      this.#pixels = { start: this.allocate(length), length };
    }
    return this.#pixels.start;
  }

  free(start: number): void {
    this.api.pdfium.wasmExports.free(start);
  }

  withBytes<Result>(bytes: Uint8Array, use: (start: number) => Result): Result {
    const start = this.allocate(bytes.length);
    this.memory.set(bytes, start);
    try {
      return use(start);
    } finally {
      this.free(start);
    }
  }

  withText<Result>(text: string, use: (start: number) => Result): Result {
    const room = new Uint8Array(2 * text.length + 2);
    return this.withBytes(room, (start) => {
      this.api.pdfium.stringToUTF16(text, start, room.length);
      return use(start);
    });
  }

  /** @param read writes a text to an address, and tells its length in bytes, also when there is no room */
  text(read: (start: number, room: number) => number): string {
    const length = read(0, 0);
    return this.withBytes(new Uint8Array(length + 2), (start) => {
      read(start, length);
      return this.api.pdfium.UTF16ToString(start);
    });
  }

  /** Of an object, in the space of the page or form that holds it. */
  boundsOf(object: number): Bounds {
    const [left, bottom, right, top] = this.numbers("float", (out) =>
      this.fast.FPDFPageObj_GetBounds(object, out, out + 4, out + 8, out + 12),
    );
    return { left, right, bottom, top };
  }

  matrixOf(object: number): Matrix {
    this.fast.FPDFPageObj_GetMatrix(object, this.output);
    return this.writtenMatrix;
  }

  /** What is at `output`. */
  get writtenMatrix(): Matrix {
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = this.floats;
    return { a, b, c, d, e, f };
  }

  /** Of a text object, in units of its own matrix. */
  fontSizeOf(text: number): number {
    return this.numbers("float", (out) => this.api.FPDFTextObj_GetFontSize(text, out))[0];
  }

  /** All objects of a page, in place of the forms that hold them. */
  objectsIn(page: number): number[] {
    const resolve = (object: number): number[] =>
      this.fast.FPDFPageObj_GetType(object) === objectTypes.form
        ? this.objectsOfForm(object).flatMap(resolve)
        : [object];
    return this.objectsOf(page).flatMap(resolve);
  }

  objectsOf(page: number): number[] {
    const { fast } = this;
    return listOf(fast.FPDFPage_CountObjects(page), (at) => fast.FPDFPage_GetObject(page, at));
  }

  objectsOfForm(form: number): number[] {
    const { fast } = this;
    return listOf(fast.FPDFFormObj_CountObjects(form), (at) => fast.FPDFFormObj_GetObject(form, at));
  }
}

/** Points, or pixels. */
export interface Size {
  width: number;
  height: number;
}

/** Why a PDF, or one of its pages, can't be used. */
export class PdfError extends Error {
  constructor(readonly reason: "damaged" | "protected" | "too large") {
    super(`The PDF is ${reason}`);
  }
}

export const listOf = <Item>(length: number, at: (position: number) => Item): Item[] =>
  Array.from({ length }, (_, position) => at(position));

/** In user space. */
export interface Bounds {
  left: number;
  right: number;
  bottom: number;
  top: number;
}

export const enclose = (one: Bounds, other: Bounds): Bounds => ({
  left: Math.min(one.left, other.left),
  right: Math.max(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
  top: Math.max(one.top, other.top),
});

export function mapBounds(matrix: Matrix, { left, right, bottom, top }: Bounds): Bounds {
  const one = applyToPoint(matrix, { x: left, y: top });
  const other = applyToPoint(matrix, { x: right, y: bottom });
  return {
    left: Math.min(one.x, other.x),
    right: Math.max(one.x, other.x),
    bottom: Math.min(one.y, other.y),
    top: Math.max(one.y, other.y),
  };
}
