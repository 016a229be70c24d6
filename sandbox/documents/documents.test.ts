/*
 * Tests the document functions from end to end: a test builds a small file, by hand with `pdfOf`
 * or through `writePdf`, reads or renders it, and compares the words and boxes it gets with what
 * is actually drawn. `find` looks a word up among the lines, and `inkIn` measures how dark its
 * place is, which ties the text to the pixels. Boxes are in points from the top left corner,
 * whereas coordinates in PDF content run from the bottom left. Tests that recognize text in
 * pictures take long, so they have a limit of 120 seconds.
 */
import sharp from "sharp";
import { expect, test } from "vitest";
import { joinLetters } from "#pdf";
import {
  A4,
  type Box,
  DocumentError,
  type Drawing,
  inspect,
  type Line,
  layOutText,
  type PageSpec,
  plainText,
  type Rotation,
  readAllLines,
  readLines,
  readOwnText,
  readText,
  renderPage,
  type Source,
  stampPdf,
  writePdf,
  writeTiff,
} from "./index.ts";

/**
 * Several tests share these pages and look for "Brightwater" in them, so a change of the wording
 * reaches beyond the first test.
 */
const letter = layOutText([
  { text: "Settlement of your claim", size: 18 },
  { text: "We pay the agreed amount to Brightwater before the end of this month.\nKind regards", size: 12 },
]);

/** A PDF of these objects, the first of which is the catalog. */
function pdfOf(...objects: string[]): Buffer {
  // Objects get their numbers from their order, so `4 0 R` in a test means the fourth argument.
  // Putting one in between shifts the references to those after it.
  const body = objects.map((object, index) => `${index + 1} 0 obj ${object} endobj\n`).join("");
  // There is no cross-reference table, so a reader has to find the objects by scanning the file.
  // Latin-1 writes a character below 256 as a single byte, which keeps codes such as `\x81` and
  // the stream lengths right.
  return Buffer.from(`%PDF-1.4\n${body}trailer <</Root 1 0 R>>`, "latin1");
}

/**
 * The length counts characters, which equals bytes only as long as the content stays within
 * Latin-1.
 */
const streamOf = (fields: string, content: string) =>
  `<<${fields}/Length ${content.length}>>\nstream\n${content}\nendstream`;

/**
 * The differences give four codes letters of their own, counted from 129: `\x81` is zacute, `\x82`
 * is f_i, `\x83` is fi and `\x84` is ff. Tests use them for ligatures and for a letter outside the
 * usual Western set.
 */
const helvetica =
  "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[129/zacute/f_i/fi/ff]>>>>";

async function turnedLetter(rotation: Rotation): Promise<Buffer> {
  // Copies the pages, since `letter` is shared.
  return writePdf(letter.map((page) => ({ ...page, rotation })));
}

function find(lines: Line[], text: string): { box: Box; rotation: Rotation } {
  // Takes the first word that matches as a whole: "Hoffmann," with its comma isn't found as
  // "Hoffmann". A missing word throws with its name, so a test fails there and not at a box that
  // is undefined.
  const [found] = lines.flatMap(({ words, rotation }) =>
    words.filter((word) => word.text === text).map(({ box }) => ({ box, rotation })),
  );
  if (!found) throw new Error(`${text} is missing`);
  return found;
}

/** Share of dark pixels in a box of the first page. */
async function inkIn(source: Source, { left, top, width, height }: Box): Promise<number> {
  // At 144 dpi a point is two pixels, which is the factor below. A box at left 250 with a width of
  // 40 covers the pixels from 500 to 580. Only the first page is measured.
  const { bytes } = await renderPage(source, 0, { format: "png", dpi: 144, color: "gray" });
  const pixel = (points: number) => Math.round(points * 2);
  const area = { left: pixel(left), top: pixel(top), width: pixel(width), height: pixel(height) };
  const pixels = await sharp(bytes).extract(area).raw().toBuffer();
  // A pixel is dark if it is below the middle of the gray scale, so a result of 1 means a fully
  // dark box and 0 one without any dark pixel.
  return pixels.filter((value) => value < 128).length / pixels.length;
}

test.each([0, 90, 180, 270] as const)(
  "text boxes and stamps follow a page turned by %i degrees",
  async (rotation) => {
    const pdf = await turnedLetter(rotation);
    expect(await readText(pdf)).toMatch(/^Settlement of your claim\nWe pay .* month\.\nKind regards$/);
    const word = find(await readLines(pdf, 0), "Brightwater");
    expect(word.rotation).toBe(rotation);
    // Letters leave much of their box white, so a share of 8 percent is enough to show that the
    // box lies on the word.
    expect(await inkIn(pdf, word.box)).toBeGreaterThan(0.08);

    const box = { left: 250, top: 300, width: 80, height: 40 };
    // The shape fills 4 by 2 of an 8 by 4 picture, the quarter at its top left. In a box of 80 by
    // 40 points that is 40 by 20 at the same corner.
    const bytes = Buffer.from(
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 4"><path d="M0 0h4v2H0z"/></svg>',
    );
    const stamped = await stampPdf(pdf, [
      { page: 0, kind: "image", bytes, box },
      { page: 0, kind: "text", text: "Geprüft", x: 250, y: 400 },
    ]);
    // The corner must be dark, and the box as a whole dark to a quarter. If the stamp had turned
    // with the page, the dark part would lie in another corner or have other proportions.
    expect(await inkIn(stamped, { ...box, width: 40, height: 20 })).toBeGreaterThan(0.9);
    expect(await inkIn(stamped, box)).toBeCloseTo(0.25, 1);
    // A stamp reads upright for the viewer however the page is turned, so its rotation is 0 even
    // where the letter's is not.
    expect(find(await readLines(stamped, 0), "Geprüft")).toMatchObject({
      rotation: 0,
      box: { left: expect.closeTo(250, 0) },
    });
  },
);

test("a redacted word is in neither the text nor the pixels, and the others stay in place", async () => {
  // A turned page also checks that the box, which is given as the viewer sees it, is carried back
  // to the page's own directions.
  const source = await turnedLetter(90);
  const lines = await readLines(source, 0);
  const { box } = find(lines, "Brightwater");
  const redacted = await writePdf([{ base: { source, index: 0 }, redactions: [{ box, color: "#ffffff" }] }]);
  // The redaction is painted white, so even one dark pixel would be a remnant of the word.
  expect(await inkIn(redacted, box)).toBe(0);
  const left = (await readOwnText(redacted, 0)).lines;
  // Exactly one word and its blank may be missing. The comparison of the whole text also catches
  // neighbors that were lost or joined.
  expect(plainText(left)).toBe(plainText(lines).replace("Brightwater ", ""));
  const [before, after] = [find(lines, "Settlement").box, find(left, "Settlement").box];
  // The distance between the old and the new corner of "Settlement", in points.
  expect(Math.hypot(after.left - before.left, after.top - before.top)).toBeLessThan(2);
});

test("the invisible words of a scan lie over all of their print", async () => {
  // The codes from 32 to 126 are 95 characters, so the font needs as many widths. A width of 500
  // at size 20 is 10 points.
  const widths = Array.from({ length: 95 }, () => 500).join(" ");
  // The text is set in mode 3, which is invisible, and the glyphs of the first font draw nothing.
  // Its boxes can therefore come only from the numbers in the file.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
    `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 5 0 R/F2 ${helvetica}>>>>>>`,
    streamOf(
      "",
      "BT 3 Tr /F1 20 Tf 50 50 Td (Add ) Tj 100 0 Td (A Add ) Tj 200 0 Td (Add ) Tj 100 0 Td /F2 20 Tf (111) Tj ET",
    ),
    `<</Type/Font/Subtype/Type3/FontBBox[0 0 500 1000]/FontMatrix[.001 0 0 .001 0 0]/FirstChar 32/LastChar 126/Widths[${widths}]/Encoding<</Differences[32/space 65/A 100/d]>>/CharProcs<</space 6 0 R/A 6 0 R/d 6 0 R>>/ToUnicode 7 0 R>>`,
    streamOf("", "500 0 0 0 500 1000 d1"),
    streamOf("", "1 beginbfrange <20> <7e> <0020> endbfrange"),
  );
  const boxes = (await readLines(source, 0)).flatMap(({ words }) => words.map(({ box }) => box));
  // By the font's widths, "Add" would be 30 points wide and "A" 10, yet their boxes must reach
  // further. "111" in Helvetica has digits of about 11.1 points and stays at 33.
  expect(boxes.map(({ width }) => Math.round(width))).toEqual([44, 14, 34, 44, 33]);
  // The baseline lies 50 points from the top of a page that is 100 high, so the boxes must reach
  // more than 4 points below it, where descenders of the print would be.
  expect(Math.min(...boxes.map(({ top, height }) => top + height))).toBeGreaterThan(54);
});

test("beside a redaction, text that nobody sees on the page isn't kept", async () => {
  const text = (y: number, words: string) => `BT /F1 12 Tf 50 ${y} Td (${words}) Tj ET`;
  // One word for each case: in a layer that is off, below a black rectangle, white on white,
  // plain, and white on a black rectangle. The last two can be seen and must survive. The order of
  // the operators matters, as the rectangle hides "covered" only because it is painted after it.
  const content = [
    `/OC /Off BDC ${text(80, "layer")} EMC ${text(60, "covered")} 48 55 50 16 re f`,
    `1 g ${text(40, "white")} 0 g ${text(20, "plain")} 200 10 200 50 re f 1 g BT /F1 12 Tf 250 30 Td (light) Tj ET`,
  ].join(" ");
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R/OCProperties<</OCGs[5 0 R]/D<</OFF[5 0 R]>>>>>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
    `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Properties<</Off 5 0 R>>/Font<</F1 ${helvetica}>>>>>>`,
    streamOf("", content),
    "<</Type/OCG/Name(Off)>>",
  );
  // The redaction lies far from the words, so whatever vanishes does so because it can't be seen
  // and not because it was covered.
  const box = { left: 500, top: 0, width: 9, height: 9 };
  const redacted = await writePdf([{ base: { source, index: 0 }, redactions: [{ box }] }]);
  // Sorted, since the order of the words doesn't matter here.
  expect(
    plainText((await readOwnText(redacted, 0)).lines)
      .split(/\s/)
      .sort(),
  ).toEqual(["light", "plain"]);
});

test("a page that is written alone carries nothing of a redacted page that shares its resources", async () => {
  // Both pages inherit the form `Seal` from the page tree, but only the first draws it. A copy
  // that took over the resources of the second page as they are would carry the form along.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]/MediaBox[0 0 600 800]/Resources<</XObject<</Seal 5 0 R>>>>>>",
    `<</Type/Page/Parent 2 0 R/Contents 6 0 R>>`,
    "<</Type/Page/Parent 2 0 R>>",
    streamOf("/Type/XObject/Subtype/Form/BBox[0 0 90 90]", "0 0 90 90 re f"),
    streamOf("", "/Seal Do"),
  );
  const written = await writePdf([{ base: { source, index: 1 }, rasterize: true }]);
  // The bytes of the file are searched, not its text, since leftover resources would show neither
  // on the page nor in the words.
  expect(written.toString("latin1")).not.toMatch(/\/Form|Seal/);
});

test("fields and comments show, are found and are copied, on a page that inherits its fonts", async () => {
  // The font is named in the page tree and in the form's defaults, not on the page itself.
  // Times-Bold was chosen so that its widths differ from those of Helvetica.
  const font = "/Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Times-Bold>>>>";
  const source = pdfOf(
    `<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[5 0 R]/DR<<${font}>>>>>>`,
    `<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 800]/Resources<<${font}>>>>`,
    "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Annots[5 0 R 6 0 R]>>",
    streamOf("", "BT /F1 60 Tf 50 600 Td (WWWW) Tj ET"),
    "<</Type/Annot/Subtype/Widget/FT/Tx/T(sum)/V(1200)/F 4/Rect[50 400 350 450]/DA(/F1 30 Tf 0 g)>>",
    "<</Type/Annot/Subtype/Square/F 4/C[0 0 0]/IC[0 0 0]/Rect[50 200 150 300]>>",
  );
  const copy = await writePdf([{ base: { source, index: 0 } }]);
  // The source and its copy must pass the same checks. Four W in Times-Bold at size 60 are 4 × 60
  // = 240 points wide and end at 290; in Helvetica they would end near 277, leaving the first box
  // below empty.
  for (const shown of [source, copy]) {
    expect(await readText(shown)).toBe("WWWW\n1200");
    // In the font's letters, which Helvetica draws narrower.
    expect(await inkIn(shown, { left: 282, top: 160, width: 8, height: 40 })).toBeGreaterThan(0.05);
    // The field spans 400 to 450 from the bottom of a page of 800, which is 350 to 400 from the
    // top. It has no appearance of its own, so ink here means that its value was drawn.
    expect(await inkIn(shown, { left: 50, top: 360, width: 60, height: 40 })).toBeGreaterThan(0.1);
    // The square comment covers 500 to 600 from the top, and the box lies 10 points inside it.
    expect(await inkIn(shown, { left: 60, top: 510, width: 80, height: 80 })).toBe(1);
  }
});

test("a layer that the file hides stays hidden in copies, and beside a comment", async () => {
  const filled = (left: number) => `${left} 200 100 100 re f`;
  // Three squares stand in a row: in a layer that is off, in one that is on, and in no layer. A
  // fourth is a comment above the first. Drawing the comment must not bring back the hidden layer.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R/OCProperties<</OCGs[5 0 R 6 0 R]/D<</OFF[5 0 R]>>>>>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 800]>>",
    "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Properties<</Off 5 0 R/On 6 0 R>>>>/Annots[7 0 R]>>",
    streamOf("", `/OC /Off BDC ${filled(50)} EMC /OC /On BDC ${filled(200)} EMC ${filled(350)}`),
    "<</Type/OCG/Name(Wiring)>>",
    "<</Type/OCG/Name(Walls)>>",
    "<</Type/Annot/Subtype/Square/F 4/C[0 0 0]/IC[0 0 0]/Rect[50 400 150 500]>>",
  );
  const copy = await writePdf([{ base: { source, index: 0 } }]);
  for (const shown of [source, copy]) {
    // Each probe lies 10 points inside its square, so that soft edges don't count and the result
    // is exactly 0 or 1.
    const inkAt = (left: number, top: number) => inkIn(shown, { left, top, width: 80, height: 80 });
    expect(await Promise.all([inkAt(60, 510), inkAt(210, 510), inkAt(360, 510), inkAt(60, 310)])).toEqual([
      0, 1, 1, 1,
    ]);
  }
});

// None of the fonts is embedded, so a substitute has to supply the letter. The Chinese and Korean
// codes are UCS-2 values, as their encodings say: `<9648>` is U+9648. The font text goes on right
// after `/Subtype` in the source below.
test.each([
  ["Cyrillic", "/Type1/BaseFont/Helvetica/Encoding<</Differences[65/afii10062]>>", "<41>"],
  ["Chinese", "/Type0/BaseFont/A/Encoding/UniGB-UCS2-H/DescendantFonts[6 0 R]", "<9648>"],
  ["Korean", "/Type0/BaseFont/A/Encoding/UniKS-UCS2-H/DescendantFonts[7 0 R]", "<ae40>"],
])("%s letters show in a font that the file lacks", async (_, font, letter) => {
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 100 100]>>",
    `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1<</Type/Font/Subtype${font}>>>>>>>>`,
    streamOf("", `BT /F1 90 Tf 5 15 Td ${letter} Tj ET`),
    "<</Type/FontDescriptor/FontName/A/Flags 4>>",
    "<</Type/Font/Subtype/CIDFontType0/BaseFont/A/FontDescriptor 5 0 R/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>>>",
    "<</Type/Font/Subtype/CIDFontType0/BaseFont/A/FontDescriptor 5 0 R/CIDSystemInfo<</Registry(Adobe)/Ordering(Korea1)/Supplement 1>>>>",
  );
  // One letter of 90 points nearly fills the page of 100, so even a thin one passes 5 percent,
  // while a page left empty fails.
  expect(await inkIn(source, { left: 0, top: 0, width: 100, height: 100 })).toBeGreaterThan(0.05);
});

// Scripts from right to left, letters that join, a vowel mark, wide letters and mixtures of them.
// The expected text is the given one, so it must come back in reading order and not in the order
// in which it is drawn.
test.each([
  "Zażółć gęślą jaźń, Привет",
  "שלום כהן",
  "محمد علي",
  "حد\u0651اد، لا",
  "陈丽 你好",
  "김민준의 수강료 ₩1,150,000",
  "山﨑花子与陈丽及Łukasz签订",
  "│ Łódź Ⅱ → ０３",
  "Dear כהן, hello",
  "₪ שלום",
])(
  "written text keeps the letters that standard fonts lack, also below a redacted page (%s)",
  async (words) => {
    const source = await writePdf(layOutText([{ text: words, size: 14 }]));
    expect(await readText(source)).toBe(words);
    expect(await inkIn(source, { left: 56, top: 60, width: 150, height: 14 })).toBeGreaterThan(0.02);
    // The redaction lies at the bottom of the page, far from the line. It makes the page be
    // written anew without touching the words.
    const box = { left: 0, top: 800, width: 9, height: 9 };
    const redacted = await writePdf([{ base: { source, index: 0 }, redactions: [{ box }] }]);
    // If the line were missing, `line` would be undefined: the comparison fails then, and `find`
    // below gets an empty list instead of crashing.
    const [line] = (await readOwnText(redacted, 0)).lines;
    expect(line?.words.map(({ text }) => text).join(" ")).toBe(words);
    // A redaction of the copy must cover the whole word, and nothing beside it.
    const [first = ""] = words.split(" ");
    const written = find(await readLines(source, 0), first).box;
    const copied = find(line ? [line] : [], first).box;
    // All four sides are compared, since a box that has only shifted or only grown would still
    // leave part of the word open to view.
    for (const side of ["left", "top", "width", "height"] as const)
      expect(Math.abs(copied[side] - written[side]), side).toBeLessThan(1);
  },
);

test("Arabic letters are written joined", () => {
  // Each letter takes the form that its neighbors call for. The mark U+0651 doesn't break the
  // join, the noon after an alef stands isolated because alef doesn't join onward, and lam with
  // the following alef becomes the single sign U+FEF7.
  const joined = "\ufecb\ufee4\u0651\ufe8e\ufee5، \ufef7\ufe9f\ufede (\ufedf\ufef4\ufee0\ufef0)";
  expect(joinLetters("عم\u0651ان، لأجل (ليلى)")).toBe(joined);
});

test("a text file keeps its words, whichever blanks and line ends it has", async () => {
  // The no-break blanks U+00A0 and U+202F come back as plain ones. `\r\r\n` is one line end, not
  // two or three, and a lone `\r` is one as well.
  expect(await readText(Buffer.from("Jean\u00a0Dupont\r\r\nAnna\u202fOtt\rAda"))).toBe(
    "Jean Dupont\nAnna Ott\nAda",
  );
});

test("a text file shows the rupee's sign, in one word with its amount", async () => {
  // The sign stands once alone and once before an amount. Alone, it gives a box in which nothing
  // but the sign itself can be the ink.
  const lines = await readLines(Buffer.from("₹\n₹1,500"), 0);
  expect(lines.flatMap(({ words }) => words.map(({ text }) => text))).toEqual(["₹", "₹1,500"]);
  expect(await inkIn(Buffer.from("₹"), find(lines, "₹").box)).toBeGreaterThan(0.05);
});

test("the empty, checked and crossed boxes of a text file can be told apart", async () => {
  const pictures = ["☐", "☑", "☒"].map((box) => renderPage(Buffer.from(box), 0, { format: "png" }));
  const drawn = (await Promise.all(pictures)).map(({ bytes }) => Buffer.from(bytes).toString("base64"));
  // A font that lacks the signs could draw the same replacement for all three, which would leave
  // fewer than three different pictures.
  expect(new Set(drawn).size).toBe(3);
});

test("lines of wide letters end on the page", async () => {
  // 180 wide letters without a blank give no place to break at a word, so the line has to be
  // broken between letters.
  const lines = await readLines(Buffer.from("合同".repeat(90)), 0);
  const ends = lines.flatMap(({ words }) => words.map(({ box }) => box.left + box.width));
  expect(Math.max(...ends)).toBeLessThan(A4.width);
  // Joined together, the words must give the whole text, so no letter may be lost or doubled at a
  // break.
  expect(lines.flatMap(({ words }) => words.map(({ text }) => text)).join("")).toBe("合同".repeat(90));
});

test("a word in vertical writing is one word, downward", async () => {
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 100 200]>>",
    "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1<</Type/Font/Subtype/Type0/BaseFont/A/Encoding/UniJIS-UCS2-V/DescendantFonts[6 0 R]>>>>>>>>",
    streamOf("", "BT /F1 20 Tf 50 180 Td <30a430fc30cf30c8> Tj ET"),
    "<</Type/FontDescriptor/FontName/A/Flags 4>>",
    "<</Type/Font/Subtype/CIDFontType0/BaseFont/A/FontDescriptor 5 0 R/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>>>",
  );
  // Four letters of 20 points make a height of 80. The column is centered on x = 50, so it spans
  // 40 to 60, and it starts at 180 from the bottom of a page of 200, which is 20 from the top.
  const [left, top, width, height] = [40, 20, 20, 80].map((side) => expect.closeTo(side, 0));
  expect(await readLines(source, 0)).toMatchObject([
    { rotation: 90, words: [{ text: "イーハト", box: { left, top, width, height } }] },
  ]);
});

test("OCR finds the words of a skewed scan that lies upside down", async () => {
  // 182 degrees are upside down plus a skew of 2. The word's rotation is expected in quarter
  // turns, so it must come out as 180.
  const { bytes } = await renderPage(await turnedLetter(0), 0, { format: "jpeg", dpi: 150, rotation: 182 });
  const word = find(await readLines(bytes, 0), "Brightwater");
  expect(word.rotation).toBe(180);
  // The skew makes a box that is merely turned by 180 degrees miss part of the print, hence the
  // check of the ink.
  expect(await inkIn(bytes, word.box)).toBeGreaterThan(0.12);
  // Text recognition keeps a processor busy for seconds.
}, 120_000);

const sentence = "We pay the agreed amount to Brightwater before the end of this month.";
/**
 * Five rows, 70 points apart, have a label, a name in a frame of 230 by 30 and a small empty frame
 * beside it. In the first row the label's baseline is at 750 and the frames begin at 740, so the
 * text stands inside them.
 */
const bordered = ["Name", "Street", "Town", "Amount", "Born"].map(
  (label, row) =>
    `BT /F1 11 Tf 50 ${750 - 70 * row} Td (${label}) Tj 60 0 Td (Brightwater) Tj ET 100 ${740 - 70 * row} 230 30 re 345 ${740 - 70 * row} 20 30 re S`,
);

// The cases made with `writePdf` are promises that start while the table is built, and the test
// awaits them. The 40 line breaks in the second case leave the middle of the page empty, where a
// look at the center alone would find no text.
test.each([
  ["a single word", writePdf(layOutText([{ text: "Brightwater" }]))],
  [
    "text only far from its middle",
    writePdf(layOutText([{ text: `${sentence}${"\n".repeat(40)}${sentence}`, size: 12 }])),
  ],
  [
    "borders around its words",
    pdfOf(
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 595 842]>>",
      `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1${helvetica}>>>>>>`,
      streamOf("", bordered.join(" ")),
    ),
  ],
])(
  "OCR reads a scan upside down that has %s",
  async (_, source) => {
    // Nothing tells the reader that the picture is upside down; it has to find that out from the
    // print.
    const { bytes } = await renderPage(await source, 0, { format: "jpeg", dpi: 200, rotation: 180 });
    expect(await readText(bytes)).toContain("Brightwater");
  },
  120_000,
);

test.each(["color", "bitonal"] as const)(
  "a %s TIFF keeps the size and content of each page",
  async (color) => {
    const box = { left: 0, top: 0, width: 72, height: 72 };
    // The second page differs in size from the first, so a TIFF that gave its pages a common size
    // would fail.
    const small: PageSpec = { base: { width: 288, height: 144 }, drawings: [{ kind: "rectangle", box }] };
    const tiff = await writeTiff(await writePdf([{ base: A4 }, small]), { dpi: 144, color });
    expect(await inspect(tiff)).toEqual({
      format: "tiff",
      pages: [A4, small.base].map((size) => ({ ...size, dpi: 144 })),
    });
    const { bytes } = await renderPage(tiff, 1, { format: "png" });
    // The square is 72 × 72 points on a page of 288 × 144, which is 5184 of 41472 or one eighth.
    expect(await inkIn(bytes, { ...box, width: 288, height: 144 })).toBeCloseTo(1 / 8, 2);
  },
);

test("a fax with oblong pixels keeps its proportions", async () => {
  const blank = sharp({ create: { width: 200, height: 100, channels: 3, background: "#fff" } });
  // The resolution is given in pixels per millimeter, hence the division by 25.4. 200 pixels at
  // 200 dpi and 100 pixels at 100 dpi are both one inch, so the page is a square of 72 points
  // although the picture is twice as wide as high.
  const fax = await blank.tiff({ xres: 200 / 25.4, yres: 100 / 25.4 }).toBuffer();
  expect((await inspect(fax)).pages).toMatchObject([{ width: 72, height: expect.closeTo(72) }]);
});

test("a photo keeps its details in a PDF", async () => {
  const size = { width: 1200, height: 900 };
  // Stripes of two black and two white pixels are the detail to keep. 1200 is a multiple of 4, so
  // they line up from row to row.
  const stripes = Buffer.from(Array.from({ length: 1200 * 900 }, (_, index) => (index % 4 < 2 ? 0 : 255)));
  const photo = await sharp(stripes, { raw: { ...size, channels: 1 } })
    .withDensity(300)
    .jpeg()
    .toBuffer();
  const pdf = await writePdf([{ base: { source: photo, index: 0 } }]);
  // Rendered at the photo's own 300 dpi, a pixel of the photo is again a pixel of the page.
  const { bytes } = await renderPage(pdf, 0, { format: "png", dpi: 300, color: "gray" });
  // Half black and half white gives a standard deviation near 127. Scaling down or strong
  // compression would blend the stripes into gray and push it below 100.
  expect((await sharp(bytes).stats()).channels[0]?.stdev).toBeGreaterThan(100);
});

/** A PDF with a page for each of the contents, which write in Helvetica. As a form, "First" is the first page's content. */
function helveticaPdf(...contents: string[]): Buffer {
  // A page and its content take two numbers: page 0 has the objects 3 and 4, page 1 has 5 and 6.
  // So `First`, which is 4 0 R, is the content of page 0.
  const kids = contents.map((_, index) => `${2 * index + 3} 0 R`).join(" ");
  // The content is placed between `BT` and `ET`, in Helvetica at size 20 from (50, 50). A test
  // that wants to draw anything but text closes with `ET` first and opens again with `BT` at its
  // end.
  return pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    `<</Type/Pages/Count ${contents.length}/Kids[${kids}]/MediaBox[0 0 600 100]/Resources<</XObject<</First 4 0 R>>/Font<</F1 ${helvetica}>>>>>>`,
    ...contents.flatMap((content, index) => [
      `<</Type/Page/Parent 2 0 R/Contents ${2 * index + 4} 0 R>>`,
      streamOf("/Subtype/Form/BBox[0 0 600 100]", `BT /F1 20 Tf 50 50 Td ${content} ET`),
    ]),
  );
}

test("fields without an appearance show words from right to left in their order, also where several share a value", async () => {
  // The fields have no value of their own; both take it from their parent, object 4, whose text is
  // UTF-16 in reading order.
  const field = (y: number) => `<</Type/Annot/Subtype/Widget/F 4/Rect[50 ${y} 350 ${y + 30}]/Parent 4 0 R>>`;
  const source = pdfOf(
    `<</Type/Catalog/Pages 2 0 R/AcroForm<</NeedAppearances true/Fields[4 0 R]/DR<</Font<</F1 ${helvetica}>>>>/DA(/F1 12 Tf)>>>>`,
    "<</Type/Pages/Count 2/Kids[3 0 R 7 0 R]/MediaBox[0 0 600 800]>>",
    "<</Type/Page/Parent 2 0 R/Annots[5 0 R]>>",
    "<</FT/Tx/T(name)/V<feff05e905dc05d505dd002005db05d405df>/Kids[5 0 R 6 0 R]>>",
    field(600),
    field(500),
    "<</Type/Page/Parent 2 0 R/Annots[6 0 R]>>",
  );
  // The two fields are on different pages, so a value that was put in order for the first must not
  // be turned round again for the second.
  for (const index of [0, 1]) expect(plainText(await readLines(source, index))).toBe("שלום כהן");
});

test("a word's place is where it is drawn, whichever pages and documents were used before", async () => {
  // The two files have the same first page. Only `mixed` has a second one, with a letter that the
  // first page doesn't use.
  const western = helveticaPdf("(before the end of this month we must hear Ms Quin) Tj");
  const mixed = helveticaPdf("(before the end of this month we must hear Ms Quin) Tj", "(\x81) Tj");
  const isInPlace = async (source: Buffer) => {
    // "Quin" ends the line, so an error in the widths of the letters before it adds up to its
    // largest shift here.
    const { left, width, ...rows } = find(await readLines(source, 0), "Quin").box;
    // The first box is the gap before the word and must be empty; the second is the end of the
    // word and must have ink. A shift to either side breaks one of the two.
    const [blank, letter] = [
      { ...rows, left: left - 4, width: 3 },
      { ...rows, left: left + width - 10, width: 10 },
    ];
    return (await inkIn(source, blank)) === 0 && (await inkIn(source, letter)) > 0.1;
  };
  // The file comes back after another one was read, and its second page is rendered three times at
  // once in between. Anything kept from earlier use, such as a choice of fonts, would move the
  // word in a later round.
  for (const source of [mixed, western, mixed]) {
    expect(await isInPlace(source)).toBe(true);
    await Promise.all([1, 2, 3].map(() => renderPage(mixed, 1, { format: "png" })));
  }
});

test("a word reaches into no other line, also where the file lacks a font with Chinese letters", async () => {
  // The second page gives a Chinese letter as the text of a W, though the font has no such letter.
  // The height is measured on the first page, where a line of size 20 should stay below 25 points.
  const source = helveticaPdf("(Quin) Tj", "/Span<</ActualText<feff99ac>>>BDC (W) Tj EMC");
  expect(find(await readLines(source, 0), "Quin").box.height).toBeLessThan(25);
});

test.each(["05d0", "0633"])(
  "Latin letters are drawn, also where the file lacks a font with U+%s",
  async (letter) => {
    const type1 = helveticaPdf("(Quin) Tj", `/Span<</ActualText<feff${letter}>>>BDC (W) Tj EMC`);
    // In place of missing letters, PDFium draws boxes for a font of the first type, and nothing for one of the second.
    const source = Buffer.from(type1.toString("latin1").replace("Type1", "TrueType"), "latin1");
    // The replacement above touches just the first "Type1", which is the font's subtype. It makes
    // the file longer, which does no harm since there are no offsets to keep.
    expect(await inkIn(source, find(await readLines(source, 0), "Quin").box)).toBeGreaterThan(0.1);
  },
);

test("a word reaches into no other line, also where some letters of its font are three lines high", async () => {
  // The font's box runs from -1000 to 1800, which is 56 points at size 20, while the letter A
  // itself is 700 high, or 14 points. A height taken from the font's box would reach into the
  // lines around it.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
    "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>",
    streamOf("", "BT /F1 20 Tf 50 50 Td (A) Tj ET"),
    "<</Type/Font/Subtype/Type3/FontBBox[0 -1000 1000 1800]/FontMatrix[.001 0 0 .001 0 0]/FirstChar 65/LastChar 65/Widths[500]/Encoding<</Differences[65/A]>>/CharProcs<</A 6 0 R>>/ToUnicode 7 0 R>>",
    streamOf("", "500 0 0 0 500 700 d1 0 0 500 700 re f"),
    streamOf("", "1 beginbfchar <41> <0041> endbfchar"),
  );
  expect(find(await readLines(source, 0), "A").box.height).toBeLessThan(25);
});

test("a word has a height, also where the font that stands in lacks a letter whose text the file gives", async () => {
  const font = "/Type/Font/BaseFont/TimesNewRomanPSMT";
  // The font isn't embedded, and its code `<0400>` has no text but the one given beside it. The
  // box can't rely on a glyph for its height, and a height of 0 would leave nothing to cover.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
    "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>",
    streamOf("", "BT /F1 20 Tf 50 50 Td /Span<</ActualText<feff0645>>>BDC <0400> Tj EMC ET"),
    `<<${font}/Subtype/Type0/Encoding/Identity-H/DescendantFonts[6 0 R]>>`,
    `<<${font}/Subtype/CIDFontType2/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>>>`,
  );
  expect(find(await readLines(source, 0), "م").box.height).toBeGreaterThan(10);
});

/**
 * Wraps drawing operators so that the file itself states their text, which may differ from the
 * letters drawn. The blank at the end lets calls be strung together.
 */
const given = (text: string, drawn: string) => `/Span<</ActualText(${text})>>BDC ${drawn} EMC `;

test("a word in a text that the file gives has the place of its letters, and otherwise of all that is drawn", async () => {
  const [name, title] = ["(O) Tj (tt) Tj ", "( and Dr. Leh) Tj (mann) Tj "];
  // Both pages draw the same letters, but the second states its text. "Ott" is what is drawn
  // there, while " and Doctor Lehmann" stands for the drawn " and Dr. Lehmann".
  const source = helveticaPdf(name + title, given("Ott", name) + given(" and Doctor Lehmann", title));
  const [drawn = [], told = []] = await Promise.all([0, 1].map((index) => readLines(source, index)));
  // Text and letters agree, so the word gets exactly the place it has without the statement, even
  // though it is drawn in two pieces.
  expect(find(told, "Ott")).toEqual(find(drawn, "Ott"));
  const [{ box: first }, { box: last }] = [find(drawn, "and"), find(drawn, "Lehmann")];
  // Here they don't agree, so no letter can be matched to its place. The word then spans all that
  // was drawn, from the start of "and" to the end of "Lehmann".
  const { left, width } = find(told, "Lehmann").box;
  expect([left, left + width]).toEqual([
    expect.closeTo(first.left, 0),
    expect.closeTo(last.left + last.width, 0),
  ]);

  // The redaction covers only the place where the name is drawn, and the stated text must go too.
  // Otherwise the name could still be copied from the page.
  const copy = await writePdf([{ base: { source, index: 1 }, redactions: [{ box: last }] }]);
  expect(await readText(copy)).not.toContain("Lehmann");
});

test("letters whose text the file gives are where they are drawn, also in a form that is turned", async () => {
  // The second page draws the first as a form, turned by 180 degrees about the middle of a page of
  // 600 by 100. A point (x, y) comes to lie at (600 - x, 100 - y).
  const source = helveticaPdf(
    "(Ho) Tj /Span<</ActualText(ff)>>BDC (ff) Tj EMC (mann) Tj",
    "ET q -1 0 0 -1 600 100 cm /First Do Q BT",
  );
  const [upright, turned] = [0, 1].map(async (index) => find(await readLines(source, index), "Hoffmann"));
  const { left, top, width, height } = (await upright)?.box ?? expect.unreachable();
  // The right edge becomes the left one: a box with left 50 and width 90 is expected at 600 - 50 -
  // 90 = 460.
  const [x, y, ...size] = [600 - left - width, 100 - top - height, width, height].map((side) =>
    expect.closeTo(side, 0),
  );
  expect(await turned).toEqual({ rotation: 180, box: { left: x, top: y, width: size[0], height: size[1] } });
});

/**
 * Places each letter on its own, `step` points after the one before. The height defaults to `x`,
 * so a caller who varies `x` alone also moves the word up, which makes the shadow below run
 * diagonally.
 */
const letterByLetter = (x: number, step = 12, word = "headed", y = x) =>
  [...word].map((letter, index) => `1 0 0 1 ${x + index * step} ${y} Tm (${letter}) Tj`).join(" ");
/**
 * Three rows of two columns. At size 20 the letters a and n are about 11.1 points wide, so this
 * step sets them as closely as normal text, though the file has no words, only letters.
 */
const tableByLetter = [70, 45, 20]
  .flatMap((y) => [50, 300].map((x) => letterByLetter(x, 11.1, "anna", y)))
  .join(" ");

// A row has a name, the content to draw and the text that must be read. The code `\x82` has a
// ligature whose letters aren't known, so U+FFFD is expected in its place, while `\x83` and `\x84`
// come apart into "fi" and "ff". In the last case "Otto" starts at 50 - 80 = -30, left of the
// page, and "Hoffmann" at 570 runs over its right edge at 600.
test.each([
  ["with letters apart", `${letterByLetter(50, 17)} 110 0 Td (letter) Tj`, "headed letter"],
  ["with a shadow", [50, 51, 52].map((x) => letterByLetter(x, 5, "lilli")).join(" "), "lilli"],
  ["with ligatures", "(speci\x83ed-by-Ho\x84mann) Tj", "specified-by-Hoffmann"],
  ["with letters set tightly", "-3 Tc (Hoffmann) Tj", "Hoffmann"],
  ["with each letter set tightly", letterByLetter(50, 5, "Anna"), "Anna"],
  ["letter by letter in a table", tableByLetter, "anna anna\nanna anna\nanna anna"],
  [
    "letter by letter in a table upside down",
    `ET -1 0 0 -1 600 100 cm BT /F1 20 Tf ${tableByLetter}`,
    "anna anna\nanna anna\nanna anna",
  ],
  ["from right to left", "/Span<</ActualText<feff0633064406270645>>>BDC (Word) Tj EMC", "سلام"],
  [
    "with a vowel mark",
    "/Span<</ActualText<feff062f0651>>>BDC 0 2 Td (') Tj 0 -2 Td (W) Tj EMC /Span<</ActualText<feff062d>>>BDC (W) Tj EMC",
    "حد\u0651",
  ],
  ["in Chinese", "/Span<</ActualText<feff99ac2fbc2ed12f3e>>>BDC (\x82) Tj EMC", "馬高長户"],
  ["in Japanese", "/Span<</ActualText<feff795e2f3e306e>>>BDC (\x82) Tj EMC", "神戸の"],
  [
    "partly below the line",
    ["n", "_"].map((letter) => `/Span<</ActualText(${letter})>>BDC (${letter}) Tj EMC`).join(" "),
    "n_",
  ],
  ["across the page", "0.8 0.6 -0.6 0.8 50 10 Tm (Ellinnor) Tj", "Ellinnor"],
  ["in the place of a blank", "/Span<</ActualText( )>>BDC (Lehmann) Tj EMC", "Lehmann"],
  [
    "below an empty text",
    "/Span<</ActualText()>>BDC (o\x82ice of ) Tj (Lehmann) Tj EMC",
    "o\ufffdice of Lehmann",
  ],
  ["with a ligature of unknown letters", "(\x82nal) Tj", "\ufffdnal"],
  ["over the edges of the page", "-80 0 Td (Otto) Tj 600 0 Td (Hoffmann) Tj", "Otto Hoffmann"],
])("a word that is written %s is one word", async (_, content, text) => {
  expect(await readText(helveticaPdf(content))).toBe(text);
});

test("names, numbers and brackets keep their order in a line that runs the other way", async () => {
  // Places text absolutely, so the order in the content says nothing about the order on the page.
  const latin = (x: number, text: string) => `1 0 0 1 ${x} 50 Tm (${text}) Tj`;
  // The letters drawn are a W; what matters is the stated text and its place.
  const hebrew = (x: number, text = "05d005d1") =>
    `/Span<</ActualText<feff${text}>>>BDC ${latin(x, "W")} EMC`;
  // The three lines become three pages, which is why empty lines part them in the result. The
  // first and third run from right to left, so the piece with the largest x is read first; the
  // second starts in Latin and runs from left to right.
  const lines = [
    `${hebrew(300)} ${latin(150, "Ada-Lee Ott")} ${hebrew(100)} ${hebrew(50)}`,
    `${latin(50, "Dear")} ${hebrew(180)} ${hebrew(150, "05d205d3")} ${latin(250, "and Ott")}`,
    `${latin(300, ".1")} ${hebrew(270)} ${hebrew(240, "0028")} ${hebrew(226)} ${hebrew(212, "0029")} ${latin(170, ",2.5")} ${hebrew(140)}`,
  ];
  // In a line from right to left, what is drawn left of a number follows it: ".1" is read as "1."
  // and ",2.5" as "2.5,". The words within "Ada-Lee Ott" keep their own order.
  expect(await readText(helveticaPdf(...lines))).toBe(
    "אב Ada-Lee Ott אב אב\n\nDear אב גד and Ott\n\n1. אב (אב) 2.5, אב",
  );
});

test.each(["Willi", "DE89370400440532013000"])("%s is one word in the cells of a form", async (word) => {
  // They stand in the middle of their cells, so that some are close.
  const widths: Record<string, number> = { W: 13, D: 10, E: 9, i: 3, l: 3 };
  // Cells are 14 points wide, and a letter is centered at 57 + 14 × cell. W is 13 wide and runs
  // from 50.5 to 63.5, the i after it from 69.5 to 72.5, and the l from 83.5. The gaps are thus 6
  // and 11 points, though all belong to one word.
  const letters = [...word].map(
    (letter, cell) => `1 0 0 1 ${57 + 14 * cell - (widths[letter] ?? 8) / 2} 50 Tm (${letter}) Tj`,
  );
  expect(await readText(helveticaPdf(`/F1 14 Tf ${letters.join(" ")}`))).toBe(word);
});

test.each(["0009", "0000"])("a blank parts words also where the font tells it as %s", async (code) => {
  // The font maps its blank to a tab or to the character 0. The text must still have plain blanks
  // where the page shows gaps.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
    "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>",
    streamOf("", "BT /F1 14 Tf 50 50 Td (not to be) Tj ET"),
    "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode 6 0 R>>",
    streamOf("", `1 beginbfchar <20> <${code}> endbfchar`),
  );
  expect(await readText(source)).toBe("not to be");
});

test.each(["", "/NeedAppearances true"])(
  "fields whose appearance is blank show their values, with %j",
  async (needs) => {
    // The appearance is object 8, a form that draws nothing. A reader that trusts it because it
    // exists would show an empty field.
    const field = (y: number, fields: string) =>
      `<</Type/Annot/Subtype/Widget/F 4/Rect[50 ${y} 350 ${y + 30}]/AP<</N 8 0 R>>${fields}>>`;
    const source = pdfOf(
      `<</Type/Catalog/Pages 2 0 R/AcroForm<<${needs}/Fields[4 0 R 7 0 R]/DR<</Font<</F1 ${helvetica}>>>>/DA(/F1 12 Tf)>>>>`,
      "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 800]>>",
      "<</Type/Page/Parent 2 0 R/CropBox[20 20 500 700]/Rotate 90/Annots[5 0 R 6 0 R 7 0 R]>>",
      "<</FT/Tx/T(name)/V<feff201e00590131006c00640131007a201c>/Kids[5 0 R 6 0 R]>>",
      field(600, "/Parent 4 0 R"),
      field(500, "/Parent 4 0 R"),
      field(400, "/FT/Tx/T(place)/V(Kiel)"),
      streamOf("/Type/XObject/Subtype/Form/BBox[0 0 300 30]", "/Tx BMC EMC"),
    );
    const copy = await writePdf([{ base: { source, index: 0 } }]);
    for (const shown of [source, copy]) {
      // The first value appears twice because two fields share a parent. Its letters include the
      // dotless i, which Western encodings lack, so it is written in UTF-16.
      expect(await readText(shown)).toBe("„Yıldız“\n„Yıldız“\nKiel");
      expect(await inkIn(shown, find(await readLines(shown, 0), "Kiel").box)).toBeGreaterThan(0.08);
    }
  },
);

const written = "Signed by Brightwater";
/**
 * The text starts at the origin, 10 points up, so that it fits a cell of 250 by 30. Pattern, mask
 * and glyph place that cell at (50, 40), which brings the baseline to 50.
 */
const inText = `BT /F1 20 Tf 0 10 Td (${written}) Tj ET`;

// The last value tells whether something has to be recognized from the print. The cases with
// `false` look alike at first: strokes, an icon or a control character beside text that is
// complete. Reading those pages as pictures would cost seconds for nothing.
test.each([
  ["as a pattern", "/Pattern cs /P1 scn 50 40 250 30 re f", true],
  ["as a mask", "q /Masked gs 50 40 250 30 re f Q", true],
  ["in a font that doesn't tell its letters", "BT /F2 1 Tf 1 0 0 1 50 40 Tm <01> Tj ET", true],
  [
    "where the text says something else",
    `/Span<</ActualText(Nobody at all)>>BDC 1 0 0 1 50 40 cm ${inText} EMC`,
    true,
  ],
  [
    "in a line that repeats the one above",
    `BT /F1 20 Tf 18 TL 50 50 Td ([] ${written}) ' ([] ${written}) ' ET`,
    true,
  ],
  [
    "in a cell that repeats the one above, of a font that is scaled down",
    `BT /F1 200 Tf .1 0 0 .1 50 50 Tm 180 TL ([] Brightwater) ' ([] Brightwater) ' ET`,
    true,
  ],
  [
    "not at all, beside curves and lines",
    "50 40 m 70 90 90 90 110 40 c h S 50 40 m 300 40 l 300 90 l S",
    false,
  ],
  [
    "not at all, beside an icon after a blank",
    "BT /F1 20 Tf 50 50 Td (Press ) Tj ET q 14 0 0 14 108 50 cm BI /W 1 /H 1 /BPC 8 /CS /G ID \\0 EI Q",
    false,
  ],
  [
    "not at all, where a short word is underlined and framed",
    "BT /F1 20 Tf 50 50 Td (us) Tj ET 50 47 m 70 47 l S 50 46 20 16 re S",
    false,
  ],
  [
    "not at all, beside a stray control character",
    "BT /F1 8 Tf 50 50 Td (We pay the agreed amount\\003 before the end of this month.) Tj ET",
    false,
  ],
])(
  "what a redaction looks for is found %s",
  async (_, content, isFound) => {
    const resources = `/Resources<</Font<</F1 ${helvetica}>>>>`;
    // The name is put into a font's glyph, a pattern and the group of a mask, the objects 6, 7 and
    // 8. In these places it is drawn but isn't part of the page's own content.
    const source = pdfOf(
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
      `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 ${helvetica}/F2 5 0 R>>/Pattern<</P1 7 0 R>>/ExtGState<</Masked<</SMask<</S/Luminosity/G 8 0 R>>>>>>>>>>`,
      streamOf("", `${content} BT /F1 20 Tf 350 50 Td (and by others) Tj ET`),
      `<</Type/Font/Subtype/Type3/FontBBox[0 0 250 30]/FontMatrix[1 0 0 1 0 0]/FirstChar 1/LastChar 1/Widths[250]/Encoding<</Differences[1/g1]>>/CharProcs<</g1 6 0 R>>${resources}>>`,
      streamOf("", `250 0 d0 ${inText}`),
      streamOf(
        `/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 250 30]/XStep 250/YStep 30/Matrix[1 0 0 1 50 40]${resources}`,
        inText,
      ),
      streamOf(
        `/Subtype/Form/BBox[0 0 600 100]/Group<</S/Transparency/CS/DeviceGray>>${resources}`,
        `1 g 1 0 0 1 50 40 cm ${inText}`,
      ),
    );
    const { lines, hasRecognized } = await readAllLines(source, 0);
    // The flag is compared in both directions: a name that is drawn but missed fails, and so does
    // recognition where the text was complete.
    expect(hasRecognized).toBe(isFound);
    if (isFound) expect(await inkIn(source, find(lines, "Brightwater").box)).toBeGreaterThan(0.1);
  },
  120_000,
);

/**
 * Glyph names from /A to /Z. Put at code 97, where the small letters begin, they make an "a" in
 * the text show as a capital A.
 */
const capitals = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"].map((letter) => `/${letter}`).join("");

// The third column is what the font claims about its letters. With `<20> <7e> <0003>`, S has the
// code 53 and is told as 53 - 20 + 3 = 36 in hexadecimal, the digit 6. In the case of mixed up
// letters, a to m are told as n to z and the other way round, so the text looks like letters yet
// says something else.
test.each([
  ["tells the numbers of its glyphs", "Helvetica", "1 beginbfrange <20> <7e> <0003>", true],
  ["names its glyphs as dingbats", "Helvetica", "1 beginbfrange <20> <7e> <2701>", true],
  ["tells control characters", "Helvetica", "2 beginbfrange <41> <5a> <0003> <61> <7a> <0003>", true],
  ["tells no letters", "Helvetica", `1 beginbfrange <20> <7e> [${"<fffd>".repeat(95)}]`, true],
  ["mixes up its letters", "Times-Roman", "2 beginbfrange <61> <6d> <006e> <6e> <7a> <0061>", true],
  ["has letters of one width", "Courier", "1 beginbfrange <20> <7e> <0020>", false],
  [
    "has small capitals",
    `Helvetica/Encoding<</Differences[97${capitals}]>>`,
    "1 beginbfrange <20> <7e> <0020>",
    false,
  ],
  ["has signs", "ZapfDingbats", "", false],
])(
  "where a font %s, its text is read from its print only if it says something else",
  async (_, font, told, isElse) => {
    // With an empty claim the font gets no `ToUnicode` entry at all, and object 6 stays unused.
    const source = pdfOf(
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
      "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>",
      streamOf("", `BT /F1 20 Tf 50 50 Td (${written}) Tj ET`),
      `<</Type/Font/Subtype/Type1/BaseFont/${font}${told && "/ToUnicode 6 0 R"}>>`,
      streamOf("", `${told} endbfrange`),
    );
    const { lines, hasRecognized } = await readAllLines(source, 0);
    expect(hasRecognized).toBe(isElse);
    if (isElse) expect(await inkIn(source, find(lines, "Brightwater").box)).toBeGreaterThan(0.1);
  },
  120_000,
);

test.each(["0003", "2701"])(
  "a name in a font of its own, whose letters begin at %s, is read from its print beside other text",
  async (first) => {
    // The quote operator moves down a line before it shows its text, so the two sentences stand at
    // 50 and 30, below the name at 70.
    const others = "(The parties agree that payment is due within thirty days of the invoice.) '";
    const source = pdfOf(
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
      `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 ${helvetica}/F2 5 0 R>>>>>>`,
      streamOf("", `BT /F2 20 Tf 50 70 Td (Ada Brightwater) Tj /F1 12 Tf 20 TL ${others} ${others} ET`),
      "<</Type/Font/Subtype/Type1/BaseFont/Courier/ToUnicode 6 0 R>>",
      streamOf("", `1 beginbfrange <20> <7e> <${first}> endbfrange`),
    );
    // Most of the page's text is sound, so a judgment on the page as a whole would pass it. The
    // name must be noticed by its own font.
    const { lines } = await readAllLines(source, 0);
    expect(await inkIn(source, find(lines, "Brightwater").box)).toBeGreaterThan(0.1);
  },
  120_000,
);

/**
 * A picture of one black pixel, stretched to 2 by 14.5 points, that looks like the letter l. At 77
 * and 82 two of them fill the gap between "Ho", which ends near 75.6, and "is", which starts at
 * 86.
 */
const bar = (x: number) => `q 2 0 0 14.5 ${x} 50 cm BI /W 1 /H 1 /BPC 8 /CS /G ID \0 EI Q`;

// The font F2 tells U+FFFD for each of its characters, while F1 tells its letters properly. The
// cases mix the two within a single word, so part of the name is known and part isn't.
test.each([
  ["a name is read whole", "Brightwater", "(Bri) Tj /F1 20 Tf (g) Tj /F2 20 Tf (htwater) Tj"],
  ["a name whose letters stand apart is read whole", "Hollis", "5 Tc (H) Tj /F1 20 Tf (ollis) Tj 0 Tc"],
  [
    "a name with letters as pictures is read whole",
    "Hollis",
    `/F1 20 Tf (Ho) Tj 36 0 Td (is) Tj -36 0 Td ET ${bar(77)} ${bar(82)} BT 50 50 Td`,
  ],
  ["a check mark isn't read", undefined, "(o) Tj"],
])(
  "if only one of a line's fonts tells its letters, %s from the print",
  async (_, name, line) => {
    const source = pdfOf(
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>>",
      `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 ${helvetica}/F2 5 0 R>>>>>>`,
      streamOf("", `BT /F2 20 Tf 50 50 Td ${line} /F1 20 Tf 150 0 Td (Meadow Lane) Tj 0 -30 Td (Kiel) Tj ET`),
      "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode 6 0 R>>",
      streamOf("", `1 beginbfrange <20> <7e> [${"<fffd>".repeat(95)}] endbfrange`),
    );
    const { lines } = await readAllLines(source, 0);
    const texts = lines.flatMap(({ words }) => words.map(({ text }) => text));
    // For the check mark the name is undefined, and the search then finds nothing, so both sides
    // are undefined.
    expect(texts.find((text) => text === name)).toBe(name);
    // Where the name is read from the print, its line is read as a whole, so "Meadow" occurs once
    // from the file and again from the print. A single "Meadow" shows that nothing was read again.
    expect(texts.filter((text) => text === "Meadow").length > 1).toBe(name !== undefined);
  },
  120_000,
);

/** A picture of lines that are printed in Helvetica. */
async function scanOf(lines: string[], colors = ""): Promise<Uint8Array> {
  // The join closes one string, shows it and opens the next. The quote operator steps down 18
  // points before it shows a line, so the first baseline is at 150 - 18 = 132. The colors come
  // before the text, so they can paint the paper as well.
  const content = `${colors} BT /F1 11 Tf 18 TL 50 150 Td (${lines.join(") ' (")}) ' ET`;
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 400 200]>>",
    `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 ${helvetica}>>>>>>`,
    streamOf("", content),
  );
  return (await renderPage(source, 0, { format: "png", dpi: 200 })).bytes;
}

test.each([
  ["light print on dark paper", ".1 .16 .25 rg 0 0 400 200 re f 1 g"],
  ["light print on a dark part of the paper", ".1 .16 .25 rg 0 100 400 100 re f 1 g"],
  ["light gray print on white paper", ".77 g"],
])(
  "%s is read up to the ends of its lines",
  async (_, colors) => {
    const lines = ["Dear Mr Hoffmann", "We have heard from Ms Hoffmann"];
    // The names stand at the ends of the lines, so a line that is cut short there fails the
    // comparison.
    expect(await readText(await scanOf(lines, colors))).toBe(lines.join("\n"));
  },
  120_000,
);

test("in a scan, the letter before a comma is as wide as its print", async () => {
  const lines = await readLines(
    await scanOf(["Dear Mr Hoffmann, as you", "have heard from Ms Hoffmann, we"]),
    0,
  );
  const name = lines.flatMap(({ words }) => words).find(({ text }) => text === "Hoffmann,");
  // The last character is the comma, so the one at -2 is the final n. If the word is missing, both
  // values fall back to 0 and the check below fails.
  const { left = 0, width = 0 } = name?.characters.at(-2)?.box ?? {};
  // The print ends at 140 points.
  expect(left + width).toBeGreaterThan(139);
}, 120_000);

test("what a redaction looks for is found in a scan, also in a table with borders, and light on a color", async () => {
  // A white rectangle inside a gray one, smaller by a point on each side, leaves a thin gray
  // border.
  const cell = (left: number, text: string): Drawing[] => [
    { kind: "rectangle", box: { left, top: 300, width: 120, height: 30 }, color: "#aaaaaa" },
    { kind: "rectangle", box: { left: left + 1, top: 301, width: 118, height: 28 }, color: "#ffffff" },
    { kind: "text", text, x: left + 10, y: 319 },
  ];
  const [page = expect.unreachable()] = letter;
  const bubble: Drawing[] = [
    { kind: "rectangle", box: { left: 200, top: 400, width: 220, height: 34 }, color: "#34c759" },
    { kind: "text", text: "My name is Brightwater", size: 14, x: 214, y: 422, color: "#ffffff" },
  ];
  const table = [...cell(56, "Name"), ...cell(178, "Brightwater")];
  const drawings = [...(page.drawings ?? []), ...table, ...bubble];
  const written = await writePdf([{ ...page, drawings }]);
  const { bytes } = await renderPage(written, 0, { format: "png", dpi: 200 });
  const { lines } = await readAllLines(bytes, 0);
  const found = lines.flatMap(({ words }) => words).filter(({ text }) => text === "Brightwater");
  // The name stands in the letter, in the table and in the bubble, at heights that fall into
  // different steps of 50 points. Counting steps, not words, lets a place be reported twice
  // without hiding one that was missed.
  expect(new Set(found.map(({ box }) => Math.round(box.top / 50))).size).toBe(3);
}, 120_000);

test("a redaction finds a name that goes on in the next line of a scan's column", async () => {
  // The name breaks after "Harold" and goes on in the next line of the left column, while the
  // right column has text at the same heights.
  const left = ["the agreement was signed by", "Mrs Harold", "Brightwater before the end of", "this month"];
  const right = [
    "all members may read the list",
    "that is kept",
    "in the office near the harbor",
    "since May",
  ];
  const columns = [left, right].map((rows) => [...rows, ...rows, ...rows]);
  const drawings = columns.flatMap((rows, column) =>
    rows.map((text, row): Drawing => ({ kind: "text", text, x: 56 + 240 * column, y: 80 + 14 * row })),
  );
  const { bytes } = await renderPage(await writePdf([{ base: A4, drawings }]), 0, { format: "png" });
  // Reading straight across the page would put "that is kept" between the two halves, so the
  // columns have to be told apart.
  expect(plainText((await readAllLines(bytes, 0)).lines)).toContain("Harold\nBrightwater");
}, 120_000);

test.each([
  ["close", [56, 132, 185, 261], []],
  ["parted by lines", [56, 129, 179, 252], [54, 127, 177, 250, 310]],
])(
  "a redaction finds a name that goes on in the next line of its cell, where columns are %s",
  async (_, columns, ruling) => {
    // Four cells make a row, and the empty ones stand below the streets. So "Lindqvist" belongs
    // under "Anna" and "Kellerman" under "Maria".
    const cells = ["Harbor Street 7", "Anna", "Harbor Street 9", "Maria", "", "Lindqvist", "", "Kellerman"];
    const drawings = [...cells, ...cells, ...cells].flatMap((text, index): Drawing[] => {
      const [row, x = 0] = [Math.floor(index / 4), columns[index % 4]];
      // Two rows make an entry: they are 12 points apart, with 8 more before the next entry. The
      // first rows are at 100, 112, 132 and 144.
      return text ? [{ kind: "text", text, x, y: 100 + 12 * row + 8 * (row >> 1) }] : [];
    });
    const lines = ruling.map(
      (left): Drawing => ({ kind: "rectangle", box: { left, top: 88, width: 0.7, height: 90 } }),
    );
    const scan = await writePdf([{ base: A4, drawings: [...drawings, ...lines] }]);
    const { bytes } = await renderPage(scan, 0, { format: "png" });
    const text = plainText((await readAllLines(bytes, 0)).lines);
    // The halves of a name must follow each other directly, without the neighboring column between
    // them.
    expect(text).toContain("Anna\nLindqvist");
    expect(text).toContain("Maria\nKellerman");
  },
  120_000,
);

test("the text of a scan goes down one column of running text after the other", async () => {
  const left = [
    "The members of the board met in",
    "the office near the harbor, read",
    "the report of the year, and were",
    "content with what it had to say.",
  ];
  const right = [
    "Next year they will meet in June",
    "since the harbor is to be closed",
    "from May on, and trains will not",
    "stop at the station for a month.",
  ];
  // The columns start at 56 and 228, and the lines of both share their baselines, so nothing but
  // the gap between them tells that the text isn't one wide column.
  const drawings = [left, right].flatMap((rows, column) =>
    rows.map((text, row): Drawing => ({ kind: "text", text, x: 56 + 172 * column, y: 80 + 14 * row })),
  );
  const { bytes } = await renderPage(await writePdf([{ base: A4, drawings }]), 0, { format: "png" });
  expect(await readText(bytes)).toBe([...left, ...right].join("\n"));
}, 120_000);

test("a redaction finds names that run up, down and upside down in the margins of a scan, and takes no other word for one", async () => {
  // Nine rows of upright text, from 320 down to 160, decide the direction of the page as a whole.
  // The names in the margins run against it.
  const rows = [...Array(9).keys()].map(
    (row) => `1 0 0 1 100 ${320 - 20 * row} Tm (${sentence.slice(0, 50)}) Tj`,
  );
  // The matrices turn the text: `0 1 -1 0` runs up the left margin, `0 -1 1 0` runs down the right
  // one, and `-1 0 0 -1` stands upside down above the rows.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 500 400]>>",
    `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1${helvetica}>>>>>>`,
    streamOf(
      "",
      `BT /F1 12 Tf ${rows.join(" ")} 0 1 -1 0 50 100 Tm (Copy for Hoffmann) Tj 0 -1 1 0 450 300 Tm (Copy for Kellerman) Tj -1 0 0 -1 300 360 Tm (Copy for Zimmer) Tj ET`,
    ),
  );
  const { bytes } = await renderPage(source, 0, { format: "png" });
  const { lines } = await readAllLines(bytes, 0);
  const text = plainText(lines);
  for (const name of ["Hoffmann", "Kellerman", "Zimmer"]) expect(text).toContain(`Copy for ${name}`);
  // "amount", upside down.
  expect(text).not.toContain("Junowe");
  // Otherwise it would stand among the rows of a table.
  expect(find(lines, "Hoffmann").rotation).toBe(270);
}, 120_000);

test("the text of a scanned table has each word once, in its row", async () => {
  // The number is part of the price, from 12.50 to 72.50, so a row that mixes its cells with
  // another's is noticed.
  const rows = [..."1234567"].map((number) => [number, "Steel bolts", "Brightwater", `${number}2.50`]);
  const drawings = rows.flatMap((cells, row) =>
    cells.flatMap((text, column): Drawing[] => {
      // Cells are 121 by 23 but stand 120 and 22 apart, so neighbors overlap by a point and share
      // a border.
      const [left, top] = [56 + 120 * column, 100 + 22 * row];
      return [
        { kind: "rectangle", box: { left, top, width: 121, height: 23 } },
        {
          kind: "rectangle",
          box: { left: left + 1, top: top + 1, width: 119, height: 21 },
          color: "#ffffff",
        },
        { kind: "text", text, x: left + 8, y: top + 15 },
      ];
    }),
  );
  const { bytes } = await renderPage(await writePdf([{ base: A4, drawings }]), 0, { format: "png" });
  // An exact comparison, so a word read twice, once by its cell and once by its line, fails as
  // well.
  expect(await readText(bytes)).toBe(rows.map((cells) => cells.join(" ")).join("\n"));
}, 120_000);

/**
 * The split below keeps "Steel bolts" together, since a blank before "bolts" doesn't count. "1
 * Steel bolts Brightwater 12.50" gives four cells, at 50, 80, 200 and 320.
 */
const bolts = [..."123456"].map((number) => `${number} Steel bolts Brightwater ${number}2.50`);

/** A row for each text, each word of it in a column. */
const inColumns = (rows: string[]) =>
  rows.flatMap((row, index) =>
    row
      .split(/ (?!bolts)/)
      .map((text, column) => `1 0 0 1 ${[50, 80, 200, 320][column]} ${300 - 20 * index} Tm (${text}) Tj`),
  );

// In the first table an empty row holds the place of the head, so the bolts start at 280, one step
// below it; its cell is then cut off. The gray bars begin at 254 and 214 and lie behind the rows
// at 260 and 220. The last column is the skew in degrees with which the page is rendered.
test.each([
  [
    "a table with a dark head and gray rows",
    `0 g 45 294 330 20 re f .85 g ${[254, 214].map((y) => `45 ${y} 330 20 re f`).join(" ")} BT /F1 11 Tf 1 g ${inColumns(["No Item Customer Price"]).join(" ")} 0 g ${inColumns(
      ["", ...bolts],
    )
      .slice(1)
      .join(" ")} ET`,
    ["No Item Customer Price", ...bolts],
    0,
  ],
  [
    "a skewed table with lines",
    `${[0, 1, 2, 3, 4, 5, 6].map((row) => `45 ${314 - 20 * row} m 375 ${314 - 20 * row} l`).join(" ")} ${[45, 75, 195, 315, 375].map((x) => `${x} 194 m ${x} 314 l`).join(" ")} S BT /F1 11 Tf ${inColumns(bolts).join(" ")} ET`,
    bolts,
    2,
  ],
  [
    "graph paper",
    `.6 G .5 w ${[...Array(28).keys()].map((line) => `${14 * line} 0 m ${14 * line} 392 l 0 ${14 * line} m 392 ${14 * line} l`).join(" ")} S BT /F1 11 Tf 14 TL 50 300 Td (${["The members of the board met in the office", "near the harbor, and Mrs Brightwater read", "the report of the year."].join(") ' (")}) ' ET`,
    [
      "The members of the board met in the office",
      "near the harbor, and Mrs Brightwater read",
      "the report of the year.",
    ],
    0,
  ],
  [
    "faint graph paper with faint print",
    `.88 G 1 w ${[...Array(28).keys()].map((line) => `${14 * line} 0 m ${14 * line} 392 l 0 ${14 * line} m 392 ${14 * line} l`).join(" ")} S .68 g BT /F1 11 Tf 50 300 Td (The members of the board met in the office) Tj ET`,
    ["The members of the board met in the office"],
    0,
  ],
  ["a large outlined heading", "BT 1 Tr .7 w /F1 62 Tf 50 200 Td (Hill) Tj ET", ["Hill"], 0],
])(
  "the text of a scan is whole on %s",
  async (_, content, lines, rotation) => {
    const source = pdfOf(
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 400 400]>>",
      `<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1${helvetica}>>>>>>`,
      streamOf("", content),
    );
    const { bytes } = await renderPage(source, 0, { format: "png", rotation });
    // Lines and squares must leave no trace in the text, neither as stray signs nor by splitting
    // words.
    expect(await readText(bytes)).toBe(lines.join("\n"));
  },
  120_000,
);

test("the text of a scan is read on gray paper with a strong grain", async () => {
  const text = "The rent is paid by Anna Brightwater.\nThe old contract ends in June.";
  const page = {
    base: { width: 300, height: 150 },
    drawings: layOutText([{ text, size: 10 }])[0]?.drawings ?? [],
  };
  const { bytes, width, height } = await renderPage(await writePdf([page]), 0, { format: "png", dpi: 200 });
  // A simple generator with a fixed start makes the same grain in each run, so the test doesn't
  // fail by chance. The products stay below 2^53 and are therefore exact.
  let seed = 7;
  const random = () => {
    seed = (seed * 16807) % 2147483647;
    return seed / 2147483647;
  };
  // The sum of three random numbers gathers around 1.5, so the gray gathers around 150 + 66 - 36 =
  // 180. It stays between 114 and 246, within a byte.
  const grain = Buffer.from(
    Array.from({ length: width * height }, () => 150 + 44 * (random() + random() + random()) - 36),
  );
  // Multiplying leaves the grain as it is on white paper and keeps black print black.
  const scan = sharp(grain, { raw: { width, height, channels: 1 } }).composite([
    { input: Buffer.from(bytes), blend: "multiply" },
  ]);
  expect(await readText(await scan.withDensity(200).png().toBuffer())).toBe(text);
}, 120_000);

test("a page of absurd size still shows, and a search passes it", async () => {
  const page = "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 9000000 5]>>";
  const source = pdfOf("<</Type/Catalog/Pages 2 0 R>>", page, "<</Type/Page/Parent 2 0 R>>");
  // At 150 dpi the page would be 18,750,000 pixels wide. The width is held at 30,000 instead, and
  // the height, which would shrink to a fraction of a pixel, stays at 1.
  expect(await renderPage(source, 0, { format: "auto", dpi: 150 })).toMatchObject({
    width: 30_000,
    height: 1,
  });
  expect(await readText(source)).toBe("");
});

test("beside a damaged page, the others show, are found and are copied", async () => {
  const text = "/Contents 4 0 R/Resources<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>";
  // The first entry of the page list is object 5, which is null. The second is a sound page, whose
  // link has hardly any entries of its own.
  const source = pdfOf(
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Count 2/Kids[5 0 R 3 0 R]/MediaBox[0 0 300 300]>>",
    `<</Type/Page/Parent 2 0 R${text}/Annots[<</Type/Annot/Subtype/Link/Rect[0 0 9 9]>>]>>`,
    streamOf("", "BT /F1 20 Tf 20 250 Td (Hello) Tj ET"),
    "null",
  );
  // The message counts pages from 1, while the index counts from 0.
  await expect(renderPage(source, 0, { format: "png" })).rejects.toThrow("Page 1 is damaged");
  // The damaged page keeps its place as an empty text, so the words of the second page still come
  // second.
  expect(await readText(source)).toBe("\n\nHello");
  expect(await readText(await writePdf([{ base: { source, index: 1 } }]))).toBe("Hello");
});

test("an unreadable file gives its reason, and the next one is read", async () => {
  // 64 hexadecimal digits are the 32 bytes that this kind of encryption has for each of its two
  // entries.
  const key = `<${"ab".repeat(32)}>`;
  const locked = `%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n2 0 obj <</Type/Pages/Count 0/Kids[]>> endobj
    trailer <</Root 1 0 R/ID[<01><01>]/Encrypt<</Filter/Standard/V 1/R 2/P -4/O${key}/U${key}>>>>`;
  const cases: [string, RegExp][] = [
    ["", /empty/],
    ["%PDF-1.7 and nothing else", /damaged/],
    [locked, /password/],
    ["II*\0 and nothing else", /image could not be read/],
    ["PK\x03\x04\0\0", /not supported/],
  ];
  // The files are read one after the other, followed by sound ones, so a failure that spoils later
  // reading shows up here.
  for (const [content, reason] of cases) {
    // The error becomes the result. If `inspect` succeeds, its answer isn't a `DocumentError` and
    // the next check fails.
    const error = await inspect(Buffer.from(content, "latin1")).catch((error) => error);
    expect(error).toBeInstanceOf(DocumentError);
    expect(error.message).toMatch(reason);
  }
  expect(await readText(Buffer.from("Grüße\n\taus Köln"))).toBe("Grüße\naus Köln");
  // The bytes fc and 80 aren't valid UTF-8 here, so the text is taken as Windows-1252, where 80 is
  // the euro sign.
  expect(await readText(Buffer.from("f\xfcr 5 \x80", "latin1"))).toBe("für 5 €");
  // The encoded part is broken over two lines. It must be replaced as a whole by a single note,
  // while the lines around it stay.
  const mail = "Hello\r\n--x\r\nContent-Transfer-Encoding: base64\r\n\r\n/9j/4AAQ\r\nSkZJRg==\r\n--x--";
  expect(await readText(Buffer.from(mail))).toMatch(
    /^Hello\n--x\n.*base64\s+\(encoded part, not shown\)\s+--x--$/,
  );
});
