import { expect, test } from "vitest";
import { ViewerApiClient } from "#viewer/services";
import { app, content, createViewerStore, notification, reset, svg } from "#viewer/store";
import { resolveViewerLocale } from "#viewer/texts";
import { helveticaPdf, recognizedPdf } from "../testing/files.ts";
import { csr, readClientPageText, readFileTexts, showClientSideDocument, showsMoreWords } from "./index.ts";

/** Letters that are drawn, in the shape of an "E". */
const outlines = Array.from({ length: 28 }, (_, index) => {
  const letter = "0 0 m 4 0 l 4 2 l 2 2 l 2 4 l 4 4 l 4 6 l 2 6 l 2 8 l 4 8 l 4 10 l 0 10 l h f";
  return `q 1 0 0 1 ${50 + 6 * index} 20 cm ${letter} Q`;
}).join(" ");

const pages: [string, boolean][] = [
  ["(Few words) Tj", false],
  ["ET 50 20 m 70 90 90 90 110 20 c h S 50 40 m 300 40 l 300 90 l S 400 20 50 50 re f BT", false],
  [`ET ${outlines} BT`, true],
  ["/Span<</ActualText(Nobody at all)>>BDC (Signed by Ada) Tj EMC", true],
  ["/Span<</ActualText(Signed by Ada)>>BDC (Signed) Tj ( by Ada) Tj EMC", false],
  // The same line again, and a shadow.
  ["([] Signed by Ada Lovis) Tj 0 -18 Td ([] Signed by Ada Lovis) Tj", true],
  ["([] Signed by Ada Lovis) Tj 1 -1 Td ([] Signed by Ada Lovis) Tj", false],
];

const createStore = () =>
  createViewerStore([app, content, svg, notification, csr], {
    axios$: ViewerApiClient,
    intl: resolveViewerLocale(false).intl,
  });

const griffin = "(Gri) Tj /Span<</ActualText(ffi)>>BDC (ffi) Tj EMC (n) Tj";
const hebrew = (x: number, text = "05d005d1") =>
  `/Span<</ActualText<feff${text}>>>BDC 1 0 0 1 ${x} 50 Tm (W) Tj EMC`;
/** Letter by letter. */
const anna = (x: number, y: number) =>
  `1 0 0 1 ${x} ${y} Tm (A) Tj 13.3 0 Td (n) Tj 11.1 0 Td (n) Tj 11.1 0 Td (a) Tj `;
const names: [content: string, name: string][] = [
  ["(Mm) Tj", "Mm"],
  ["(Ho\\203mann) Tj", "Hoffmann"],
  ["-3 Tc (Hoffmann) Tj", "Hoffmann"],
  ["0.8 0.6 -0.6 0.8 50 10 Tm (Ellinnor) Tj", "Ellinnor"],
  // The "m" stands for a ligature.
  [
    "(Damage) Tj ET q 0 -1 1 0 300 90 cm BT /F1 20 Tf (Gri) Tj /Span<</ActualText(ffi)>>BDC (m) Tj EMC (n Ott) Tj ET Q BT",
    "Damage\nGriffin Ott",
  ],
  ["-1 0 0 -1 300 50 Tm (Ada) Tj -1 0 0 -1 250 50 Tm (Ott) Tj", "Ada Ott"],
  [`${griffin} 1 0 0 1 52 48 Tm ${griffin}`, "Griffin"],
  ["/Span<</ActualText<feff0633064406270645>>>BDC (Word) Tj EMC", "سلام"],
  ["/Span<</ActualText<feff99ac2fbc2ed12f3e>>>BDC (\\202) Tj EMC", "馬高長户"],
  ["/Span<</ActualText<feff795e2f3e306e>>>BDC (\\202) Tj EMC", "神戸の"],
  ["/Span<</ActualText( )>>BDC (Lehmann) Tj EMC", "Lehmann"],
  ["/Span<</ActualText()>>BDC (o\\202ice of ) Tj (Lehmann) Tj EMC", "o\ufffdice of Lehmann"],
  // Two glyphs of several parts, which lie between each other.
  [
    [0, 6]
      .map(
        (x) =>
          `/Span<</ActualText(${x ? "b" : "a"})>>BDC 1 0 0 1 ${50 + x} 50 Tm (\\202) Tj 1 0 0 1 ${60 + x} 50 Tm (\\202) Tj EMC `,
      )
      .join(""),
    "ab",
  ],
  [`${hebrew(300)} 1 0 0 1 150 50 Tm (Ada-Lee Ott) Tj ${hebrew(100)} ${hebrew(50)}`, "אב Ada-Lee Ott אב אב"],
  [
    `(Dear) Tj ${hebrew(180)} ${hebrew(150, "05d205d3")} 1 0 0 1 250 50 Tm (and Ott) Tj`,
    "Dear אב גד and Ott",
  ],
  ...["", "ET -1 0 0 -1 600 100 cm BT /F1 20 Tf "].map((turn): [string, string] => [
    turn + [70, 45, 20].map((y) => anna(50, y) + anna(300, y)).join(""),
    "Anna\nAnna\nAnna\nAnna\nAnna\nAnna",
  ]),
];

test("names are read as they are written, with ligatures, shadows and letters that are close", async () => {
  const url = URL.createObjectURL(new Blob([helveticaPdf(...names.map(([content]) => content))]));
  const store = createStore();
  const texts = await readFileTexts(store, url, store.documentSignal());
  expect(texts).toEqual(names.map(([, name]) => name));
  store.dispatch(reset());
});

/** Shows a PDF with these pages. */
const showPages = (store: ReturnType<typeof createStore>, ...contents: string[]) =>
  showFile(store, helveticaPdf(...contents));

async function showFile(store: ReturnType<typeof createStore>, file: BlobPart, formatHint = "pdf") {
  const sourceFile = URL.createObjectURL(new Blob([file]));
  const options = { pid: "p", sourceFile, formatHint, filenameHint: "file", tags: [], view: false };
  expect(await showClientSideDocument(store, options)).toMatchObject({ ok: true });
}

test("a file whose stored type is wrong or missing shows as what it is", async () => {
  const canvas = new OffscreenCanvas(10, 10);
  canvas.getContext("2d");
  const picture = await canvas.convertToBlob();
  const files: [BlobPart, type: string, renderer: string][] = [
    [helveticaPdf("(Ada) Tj"), "image/jpeg", "pdf"],
    [helveticaPdf("(Ada) Tj"), "application/octet-stream", "pdf"],
    [picture, "application/pdf", "raster"],
    [picture, "image/tiff", "raster"],
  ];
  for (const [file, type, renderer] of files) {
    const store = createStore();
    await showFile(store, file, type);
    expect(csr.select(store.getState()).byPid.p, type).toHaveProperty(renderer);
    store.dispatch(reset());
  }
});

test("letters whose text the file gives are where they are drawn, also in a form that is turned", async () => {
  const store = createStore();
  await showPages(store, griffin, "ET q -1 0 0 -1 600 100 cm /First Do Q BT");
  const places = [0, 1].map(async (index) => {
    const { text, quads } = await readClientPageText(store, { pid: "p", index }, store.documentSignal());
    expect(text).toBe("Griffin");
    return quads.map((quad) => quad?.ll ?? expect.unreachable());
  });
  const [upright = [], turned] = await Promise.all(places);
  expect(turned).toEqual(
    upright.map(({ x, y }) => ({ x: expect.closeTo(600 - x), y: expect.closeTo(100 - y) })),
  );
  store.dispatch(reset());
});

test("a word reaches into no other line, also where the file lacks a font with Chinese letters", async () => {
  const store = createStore();
  await showPages(store, "(Quin) Tj", "/Span<</ActualText<feff99ac>>>BDC (W) Tj EMC");
  const { quads } = await readClientPageText(store, { pid: "p", index: 0 }, store.documentSignal());
  expect((quads[0]?.ul.y ?? 0) - (quads[0]?.ll.y ?? 0)).toBeLessThan(25);
  store.dispatch(reset());
});

const given = (text: string, drawn: string) => `/Span<</ActualText(${text})>>BDC ${drawn} EMC `;

test("a text that the file gives has the places of the letters that are drawn, and otherwise all that is drawn", async () => {
  const store = createStore();
  const [ott, name, title] = ["(O) Tj (TT) Tj ", "(, Wil) Tj (li Ott) Tj ", "(, Dr. Leh) Tj (mann) Tj "];
  await showPages(
    store,
    ott + name + title,
    given("Ott", ott) + given(", Willi Ott", name) + given(", Doctor Lehmann", title),
  );
  const [drawn, told] = await Promise.all(
    [0, 1].map((index) => readClientPageText(store, { pid: "p", index }, store.documentSignal())),
  );
  expect(told?.text).toBe("OTT, Willi Ott, Doctor Lehmann");
  const start = "Ott, Willi Ott".length;
  expect(told?.quads.slice(0, start)).toEqual(drawn?.quads.slice(0, start));
  const [first, last] = [drawn?.quads[start], drawn?.quads.at(-1)];
  expect(told?.quads.at(-1)).toEqual({ ll: first?.ll, ul: first?.ul, lr: last?.lr, ur: last?.ur });
  store.dispatch(reset());
});

test.each(["שלום כהן", "„Yıldız“ • Anić ₺", "محمد سالم", "Anna Иван 陈丽 ✓"])(
  "a field without an appearance shows %j",
  async (value) => {
    const store = createStore();
    const codes = [...value.normalize("NFD")]
      .map((letter) => letter.charCodeAt(0).toString(16).padStart(4, "0"))
      .join("");
    const field = `<</Type/Annot/Subtype/Widget/F 4/Rect[50 50 350 80]/FT/Tx/T(name)/V<feff${codes}>>>`;
    await showFile(
      store,
      `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R/AcroForm<</NeedAppearances true/Fields[4 0 R]/DA(/Helv 12 Tf)>>>> endobj
2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/Annots[4 0 R]>> endobj
4 0 obj ${field} endobj
trailer <</Root 1 0 R>>`,
    );
    const { text } = await readClientPageText(store, { pid: "p", index: 0 }, store.documentSignal());
    expect(text.trim()).toBe(value);
    store.dispatch(reset());
  },
);

test("the invisible words of a scan lie over all of their print", async () => {
  const store = createStore();
  await showFile(store, recognizedPdf);
  const { text, quads } = await readClientPageText(store, { pid: "p", index: 0 }, store.documentSignal());
  const words = Array.from(text.matchAll(/\w+/g), ({ index, 0: { length } }) => {
    const [first, last] = [quads[index], quads[index + length - 1]];
    return first && last ? [last.lr.x - first.ll.x, first.ll.y].map(Math.round) : [];
  });
  // A comma is narrow in print.
  expect(words).toEqual([42, 12, 32, 46].map((width) => [width, 48]));
  store.dispatch(reset());
});

test("pages that show words which their text lacks are known", async () => {
  const store = createStore();
  await showPages(store, ...pages.map(([content]) => content));
  const signal = store.documentSignal();
  const found = await Promise.all(
    pages.map((_, index) => showsMoreWords(store, { pid: "p", index }, signal)),
  );
  expect(found).toEqual(pages.map(([, isExpected]) => isExpected));
  store.dispatch(reset());
});

test.each([
  ["what it draws", "0020", false],
  ["the numbers of its glyphs", "0003", true],
  ["dingbats", "2701", true],
])(
  "where a font says that it draws %s, alone or beside another, it is known whether its page shows more words",
  async (_, first, isExpected) => {
    const store = createStore();
    const told = `1 beginbfrange <20> <7e> <${first}> endbfrange`;
    const stream = `9 0 obj <</Length ${told.length}>> stream\n${told}\nendstream endobj\ntrailer`;
    const others = "(The parties agree that payment is due within thirty days of the invoice.) Tj";
    const name = "(Signed by Ada Lovis) Tj";
    const pdf = helveticaPdf(name, `${name} /F2 12 Tf 0 -20 Td ${others}`)
      .replace("trailer", stream)
      .replace("/Font<<", "/Font<</F2<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>")
      .replace("/Encoding", "/ToUnicode 9 0 R/Encoding");
    await showFile(store, pdf);
    for (const index of [0, 1])
      expect(await showsMoreWords(store, { pid: "p", index }, store.documentSignal())).toBe(isExpected);
    store.dispatch(reset());
  },
);
