/**
 * A PDF of two pages with the word "Rent" at (100, 700) of each. The first has a black form field with the value "Ada"
 * at (100, 100), which was filled in by a program that left its looks blank. The second is turned by 90 degrees and links
 * to the first.
 */
export const twoPagePdf = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[6 0 R]/DR<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>>>>> endobj
2 0 obj <</Type/Pages/Count 2/Kids[3 0 R 4 0 R]/MediaBox[0 0 600 800]/Resources<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/Contents 5 0 R/Annots[6 0 R]>> endobj
4 0 obj <</Type/Page/Parent 2 0 R/Contents 5 0 R/Rotate 90/Annots[<</Subtype/Link/Rect[100 690 150 720]/Dest[3 0 R/Fit]>>]>> endobj
5 0 obj <</Length 45>> stream
BT /F1 20 Tf 100 700 Td (Rent is due) Tj ET  
endstream endobj
6 0 obj <</Type/Annot/Subtype/Widget/FT/Tx/T(name)/V(Ada)/F 4/Rect[100 100 300 300]/DA(/F1 20 Tf 1 g)/MK<</BG[0]>>/AP<</N 7 0 R>>>> endobj
7 0 obj <</Type/XObject/Subtype/Form/BBox[0 0 200 200]/Length 11>> stream
/Tx BMC EMC
endstream endobj
trailer <</Root 1 0 R>>`;

/** A PDF of one page with a large Cyrillic letter, in a font that it doesn't hold. */
export const cyrillicPdf = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 100 100]>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[65/afii10030]>>>>>>>>>> endobj
4 0 obj <</Length 37>> stream
BT /F1 99 Tf 1 15 Td <41> Tj ET      
endstream endobj
trailer <</Root 1 0 R>>`;

/**
 * A PDF with a page of 600 by 100 points for each of the contents, which write in 20 points Helvetica from (50, 50). It has
 * no font, and \\201 is "ź", \\202 a ligature of two "f" that doesn't tell its letters, \\203 one that does. As a form, "First" is the first page's content.
 */
export function helveticaPdf(...contents: string[]): string {
  const pages = contents.map((content, index) => {
    const text = `BT /F1 20 Tf 50 50 Td ${content} ET`;
    return `${2 * index + 3} 0 obj <</Type/Page/Parent 2 0 R/Contents ${2 * index + 4} 0 R>> endobj
${2 * index + 4} 0 obj <</Subtype/Form/BBox[0 0 600 100]/Length ${text.length}>> stream
${text}
endstream endobj`;
  });
  const kids = contents.map((_, index) => `${2 * index + 3} 0 R`).join(" ");
  return `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Count ${contents.length}/Kids[${kids}]/MediaBox[0 0 600 100]/Resources<</XObject<</First 4 0 R>>/Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[129/zacute/f_f/ff]>>>>>>>>>> endobj
${pages.join("\n")}
trailer <</Root 1 0 R>>`;
}

/**
 * A PDF of one page with invisible words, such as text recognition writes. All its characters are squares of 10 points above
 * the baseline, at a height of 50 points, and each word is as wide as its print only with the blank after it.
 */
export const recognizedPdf = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 100]>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>> endobj
4 0 obj <</Length 80>> stream
BT 3 Tr /F1 10 Tf 50 50 Td (Add ) Tj 100 0 Td (A Add ) Tj 200 0 Td (Add, ) Tj ET
endstream endobj
5 0 obj <</Type/Font/Subtype/Type3/FontBBox[0 0 1 1]/FontMatrix[1 0 0 1 0 0]/FirstChar 32/LastChar 126/Widths[${"1 ".repeat(95)}]
/Encoding<</Differences[32/space 44/comma 65/A 100/d]>>/CharProcs<</space 6 0 R/comma 6 0 R/A 6 0 R/d 6 0 R>>/ToUnicode 7 0 R>> endobj
6 0 obj <</Length 14>> stream
1 0 0 0 1 1 d1
endstream endobj
7 0 obj <</Length 42>> stream
1 beginbfrange <20> <7e> <0020> endbfrange
endstream endobj
trailer <</Root 1 0 R>>`;

/** For the orientations 1 to 8 of EXIF: how a picture lies that is stored so, as a, b, c and d of a matrix. */
const storedAxes = [
  [1, 0, 0, 1],
  [-1, 0, 0, 1],
  [-1, 0, 0, -1],
  [1, 0, 0, -1],
  [0, 1, 1, 0],
  [0, -1, 1, 0],
  [0, -1, -1, 0],
  [0, 1, -1, 0],
] as const;

/** A JPEG with 300 pixels per inch that shows "##." above "#..", in squares of 16 pixels, however it is stored. */
export async function smallPhoto(orientation: number): Promise<Blob> {
  const [a, b, c, d] = storedAxes[orientation - 1] ?? storedAxes[0];
  const [width, height] = orientation > 4 ? [32, 48] : [48, 32];
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (!context) throw new Error("There is no canvas.");
  context.fillStyle = "white";
  context.fillRect(0, 0, width, height);
  context.setTransform(a, b, c, d, width / 2, height / 2);
  context.fillStyle = "black";
  context.fillRect(-24, -16, 32, 16);
  context.fillRect(-24, 0, 16, 16);
  const file = await canvas.convertToBlob({ type: "image/jpeg", quality: 1 });
  const entries = [
    [0x0112, 3, orientation << 16],
    [0x011a, 5, 50],
    [0x0128, 3, 2 << 16],
  ];
  const note = new DataView(new ArrayBuffer(68));
  note.setUint32(0, 0xffe10042);
  note.setUint32(4, 0x45786966);
  note.setUint32(10, 0x4d4d002a);
  note.setUint32(14, 8);
  note.setUint16(18, entries.length);
  for (const [position, [tag = 0, type = 0, value = 0]] of entries.entries()) {
    const start = 20 + 12 * position;
    note.setUint16(start, tag);
    note.setUint16(start + 2, type);
    note.setUint32(start + 4, 1);
    note.setUint32(start + 8, value);
  }
  note.setUint32(60, 300);
  note.setUint32(64, 1);
  const photo = new Blob([file.slice(0, 2), note.buffer, file.slice(2)]);
  // In one piece: Firefox tells a picture by the first.
  return new Blob([await photo.arrayBuffer()], { type: "image/jpeg" });
}

/** An uncompressed gray TIFF of 4 by 2 pixels at 2 pixels per inch. */
export function smallTiff(orientation = 1): Uint8Array<ArrayBuffer> {
  const [short, rational, pixelsAt, resolutionAt, directoryAt] = [3, 5, 8, 16, 24];
  const entries = [
    [256, 4],
    [257, 2],
    [258, 8],
    [259, 1],
    [262, 1],
    [273, pixelsAt],
    [274, orientation],
    [278, 2],
    [279, 8],
    [282, resolutionAt, rational],
    [283, resolutionAt, rational],
  ];
  const file = new Uint8Array(directoryAt + 6 + entries.length * 12);
  const view = new DataView(file.buffer);
  file.set([
    0x49,
    0x49,
    42,
    0,
    directoryAt,
    0,
    0,
    0,
    0,
    255,
    255,
    255,
    255,
    255,
    255,
    255,
    2,
    0,
    0,
    0,
    1,
    0,
    0,
    0,
    entries.length,
  ]);
  for (const [position, [tag = 0, value = 0, type = short]] of entries.entries()) {
    const start = directoryAt + 2 + position * 12;
    view.setUint16(start, tag, true);
    view.setUint16(start + 2, type, true);
    view.setUint32(start + 4, 1, true);
    view.setUint32(start + 8, value, true);
  }
  return file;
}
