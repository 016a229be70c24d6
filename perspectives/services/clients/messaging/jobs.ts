import { textToBase64 } from "#base/file";
import { typedWhole } from "#base/number";

/** A part of a job. `data` is base64. */
export interface Attachment {
  name: string;
  type: string;
  data: string;
}

/** What e-mail and fax have in common, as it was entered. */
export interface Draft {
  recipients: string;
  text: string;
  attachments: readonly Attachment[];
}

export interface EmailDraft extends Draft {
  subject: string;
  bodyMode: "text" | "html";
  from_display_name: string;
  forward_reply: string;
  pull_password: string;
  html_open_tracking: string;
  expiration_days: string;
}

export interface FaxDraft extends Draft {
  resolution: string;
  page_size: string;
  orientation: string;
}

const extensionsByType = {
  text: "txt",
  BMP: "bmp",
  MSW: "doc docx",
  GIF: "gif",
  HTML: "htm html",
  JPEG: "jpg jpeg",
  MPP: "mpp",
  PCL: "pcl",
  XAR: "xar",
  PDF: "pdf",
  PNG: "png",
  PPT: "ppt pptx",
  PS: "ps",
  PUB: "pub",
  RTF: "rtf",
  TIFF: "tif tiff",
  VSD: "vsd",
  XLS: "xls xlsx",
};

/** The service's code for a file's format. */
export function attachmentType(fileName: string): string {
  const extension = /\.([^.]+)$/.exec(fileName)?.[1]?.toLowerCase() ?? "";
  return (
    Object.entries(extensionsByType).find(([, known]) => known.split(" ").includes(extension))?.[0] ??
    "unspec"
  );
}

/**
 * Mail programs copy an address as `"Okafor, Ada" <ada@x.de>`, and those that separate them by semicolons without the
 * quotes. Without a name, the address stands there twice. The service takes the address alone.
 */
const namedAddress =
  /(^|[,;、\t\n])(?: *"[^"\n]*" *| *[^\s,;、<>"]+@[^\s,;、<>"]+ *|(?:(?<![,、])[^,;、\t\n<>"@]*,)?[^,;、\t\n<>"@]*)<([^<>\s]+@[^<>\s]+)>/g;

/** What mail programs, chats and web pages copy along with an address or a number. */
const unseen = /\p{Cf}|\bmailto:/giu;

/**
 * A spreadsheet's cells come with tabs and line breaks between them, and Japanese keyboards write wide signs. Who is
 * listed twice gets one message.
 */
export function splitRecipients(text: string): string[] {
  const recipients = text
    .normalize("NFKC")
    .replace(unseen, "")
    .replace(namedAddress, "$1$2")
    .split(/[,;、\t\n]/)
    .map((recipient) => recipient.trim().replace(/^'(.+)'$/, "$1"));
  const byAddress = new Map(recipients.map((recipient) => [recipient.toLowerCase(), recipient]));
  return [...byAddress.values()].filter((recipient) => recipient !== "");
}

export function emailJob({
  recipients,
  text,
  attachments,
  subject,
  bodyMode,
  expiration_days,
  ...options
}: EmailDraft) {
  const days = typedWhole(expiration_days);
  return {
    options: {
      email_options: {
        subject,
        ...Object.fromEntries(Object.entries(options).filter(([, value]) => value !== "")),
        ...(days !== undefined && { expiration_days: days }),
      },
    },
    destinations: splitRecipients(recipients).map((email) => ({ email })),
    body: [
      bodyMode === "html"
        ? textPart("email_body.html", "html", `<HTML><BODY>${keepLines(text)}</BODY></HTML>`)
        : textPart("email_body.txt", "text", text),
    ],
    ...(attachments.length > 0 && { attachments }),
  };
}

export const faxJob = ({ recipients, text, attachments, ...translation_options }: FaxDraft) => ({
  options: { translation_options },
  destinations: splitRecipients(recipients).map((fax) => ({ fax })),
  documents: [...(text === "" ? [] : [textPart("fax_body.txt", "text", text)]), ...attachments],
});

/** An address in "<>" is no tag. */
const tag = /(<!|<\/?[a-z][a-z\d]*(?:\s[^<>]*)?\/?>)/i;
const inlineTag = /^<\/?(a|b|code|em|font|i|img|s|small|span|strong|su[bp]|u)\b/i;

/** HTML shows line breaks as blanks, and "&region=" as "®ion=". Where no tag makes lines, both are meant as they stand. */
function keepLines(text: string): string {
  const pieces = text.split(tag);
  const isTag = (index: number) => index % 2 === 1;
  if (pieces.some((piece, index) => isTag(index) && !inlineTag.test(piece))) return text;
  const keep = (piece: string) =>
    piece
      .replace(/&(?!#?\w+;)/g, "&amp;")
      .replaceAll("<", "&lt;")
      .replaceAll("\n", "<br>\n");
  return pieces.map((piece, index) => (isTag(index) ? piece : keep(piece))).join("");
}

const textPart = (name: string, type: string, text: string): Attachment => ({
  name,
  type,
  data: textToBase64(text),
});
