import { parseInert } from "./formatter.ts";

/** What a person or a script has written as a document. A plain text keeps its lines and what stands in "<>". */
export function typedDocument(text: string): string {
  const elements = [...parseInert(text).querySelectorAll("*")];
  if (elements.some((element) => !(element instanceof HTMLUnknownElement))) return text;
  const lines = text.replaceAll("<", "&lt;").split(/\r?\n/);
  return lines.map((line) => `<div>${line || "<br>"}</div>`).join("");
}
