/*
 * Makes the PDFs that signers read and download. An upload is converted once and stored unsigned;
 * the signed version is built anew from that file and the signers' answers for each download, so
 * the original stays as it was. Placements are tried out before a request is sent, since a failure
 * after the last signature would come too late.
 */
import { createHash } from "node:crypto";
import {
  DocumentError,
  inspect,
  layOutText,
  type Paragraph,
  pagesOf,
  stampPdf,
  writePdf,
} from "#sandbox/documents";
import { malformed } from "#sandbox/kernel";
import { type Documents, isSigned, type SignatureDocument, type Signer } from "./documents.ts";

/** Refuses a file that can't be read. A PDF stays as it is. */
export function convertToPdf(content: Buffer, name: string): Promise<Buffer> {
  return inspect(content)
    .then(({ format }) => {
      if (format === "pdf") return content;
      // The signers would read its source. What a form holds is HTML under any name, such as "offer.pdf".
      if (/^\s*<[!a-z].*>\s*$/is.test(content.toString())) throw new DocumentError("HTML is not supported");
      // Nothing is stamped here: the call with an empty list serves only to turn the content into
      // a PDF.
      return stampPdf(content, []);
    })
    .catch(refuse(`${name} can't be converted`));
}

/** Refuses signature images that the signed file couldn't show. */
export async function checkPlacements(documents: Documents, document: SignatureDocument, signers: Signer[]) {
  const stamps = stampsOf(signers);
  if (!stamps.length) return;
  const pdf = await documents.readPdf(document);
  // A trial run whose result is dropped. It finds images that can't be stamped before anyone is
  // invited.
  await stampPdf(pdf, stamps).catch(refuse("The signature can't be placed"));
  const { pages } = await inspect(pdf);
  for (const { page, box } of stamps) {
    // A page that doesn't exist counts as 0 × 0. On a page 595 pt wide, a box at 500 with a width
    // of 100 ends at 600 and is refused.
    const { width = 0, height = 0 } = pages[page] ?? {};
    if (box.left + box.width <= width && box.top + box.height <= height) continue;
    const size = `${Math.round(width)} × ${Math.round(height)} pt`;
    throw malformed(`The signature would lie outside of page ${page + 1}, which has ${size}`);
  }
}

/** Once it is signed, the document has the signature images, and a last page with all signatures. */
export async function documentPdf(documents: Documents, document: SignatureDocument): Promise<Buffer> {
  const original = await documents.readPdf(document);
  if (!isSigned(document)) return original;
  const signers = document.request?.signers ?? [];
  // A signer without an answer adds nothing to the last page.
  const signatures = signers.flatMap(({ answer, role }): Paragraph[] =>
    answer
      ? [
          { text: answer.name, size: 22, font: "Times-Italic" },
          {
            text: `${role === "sign" ? "Signed" : "Approved"} by ${answer.email} on ${timeText(answer.time)}\n`,
          },
        ]
      : [],
  );
  return writePdf([
    ...(await pagesOf(await stampPdf(original, stampsOf(signers)))),
    ...layOutText([...heading("Signatures", document, original), ...signatures]),
  ]);
}

export async function logPdf(documents: Documents, document: SignatureDocument): Promise<Buffer> {
  const events = document.events.map(({ time, text }) => ({ text: `${timeText(time)}   ${text}` }));
  return writePdf(
    layOutText([...heading("Signing log", document, await documents.readPdf(document)), ...events]),
  );
}

/**
 * The hash is taken from the unsigned PDF, because stamping and the added page change the file's
 * bytes. The signed file and the log therefore show the same value.
 */
const heading = (title: string, { name, uuid }: SignatureDocument, original: Buffer): Paragraph[] => [
  { text: title, size: 16, font: "Helvetica-Bold" },
  { text: `${name}\nDocument ${uuid}\nSHA-256 of the unsigned PDF:` },
  { text: `${createHash("sha256").update(original).digest("hex")}\n`, font: "Courier" },
];

/**
 * The first 19 characters of an ISO time end with the seconds. The times come from `toISOString`,
 * so they are in UTC already.
 */
const timeText = (time: string): string => `${time.slice(0, 19).replace("T", " ")} UTC`;

/**
 * Placements count pages from 1, stamps from 0.
 */
const stampsOf = (signers: Signer[]) =>
  signers
    .flatMap(({ placements = [] }) => placements)
    .map(({ image, page, x, y, width, height }) => ({
      kind: "image" as const,
      page: page - 1,
      bytes: Buffer.from(image, "base64"),
      box: { left: x, top: y, width, height },
    }));

/**
 * Only a `DocumentError` is the sender's fault and becomes a refusal. Others, such as a failed
 * file read, pass unchanged.
 */
const refuse =
  (what: string) =>
  (error: unknown): never => {
    throw error instanceof DocumentError ? malformed(`${what}: ${error.message}`) : error;
  };
