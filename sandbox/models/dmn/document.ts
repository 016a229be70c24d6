import type { Definitions } from "dmn-moddle";
import { decodeXml, parseXml, XmlProblem } from "#sandbox/models/bpmn";
import { Problem } from "#sandbox/models/expressions";

export interface DmnDocument {
  definitions: Definitions;
  /** The elements that the library couldn't read. */
  skipped: { tag: string; reason: string }[];
}

/** Parses DMN 1.1 or later into the metamodel of DMN 1.3. For tables, the versions hardly differ. */
export async function readDocument(bytes: Uint8Array): Promise<DmnDocument> {
  const { DmnModdle } = await import("dmn-moddle");
  const xml = wellFormed(bytes).replace(markup, adapt);
  const { rootElement, warnings } = await new DmnModdle().fromXML(xml).catch(() => {
    throw new Problem("The file isn't a DMN document of version 1.1 or later");
  });
  const skipped = warnings.flatMap(({ message }) => {
    const [, tag, reason = ""] = /^unparsable content <([^>/]+).*nested error: (.*)/s.exec(message) ?? [];
    return tag ? [{ tag, reason }] : [];
  });
  return { definitions: rootElement, skipped };
}

/** An id in the characters that the library and keys allow. Other characters become their code points. */
export const asciiId = (id: string): string =>
  id
    .replace(/\s/g, "_")
    .replace(/[^\w.-]/gu, (character) => `_${character.codePointAt(0)?.toString(16)}`)
    .replace(/^[\d.-]/, "_$&");

/** The library's own parser passes over broken XML. */
function wellFormed(bytes: Uint8Array): string {
  try {
    const text = decodeXml(bytes);
    parseXml(text);
    return text;
  } catch (error) {
    if (!(error instanceof XmlProblem)) throw error;
    throw new Problem(`The XML is broken in line ${error.line}, column ${error.column}: ${error.message}`);
  }
}

/** Character data, a comment, a tag or a text. */
const markup = /<!\[CDATA\[.*?\]\]>|<!--.*?-->|<(?:"[^"]*"|'[^']*'|[^"'>])*>|[^<]+/gs;
const attribute = /\s([\w:.-]+)\s*=\s*(["'])(.*?)\2/gs;
const version = /^https?:\/\/www\.omg\.org\/spec\/DMN\/\d{8}\/?(MODEL|DMNDI|dmn(?:11)?\.xsd)?\/?$/;

/** Nothing refers to these elements, and tools repeat their ids. */
const tablePart = /^<([\w.-]+:)?(decisionTable|rule|(in|out)put(Entry|Values|Expression)?)\s/;

/** Rewrites one piece of markup into what the library reads correctly. */
function adapt(piece: string): string {
  if (piece.startsWith("<!")) return piece;
  // The library cuts character references to 16 bits.
  const text = piece.replace(/&#(x[\da-f]+|\d+);/gi, (reference, code) =>
    Number(`0${code}`) > 0xffff ? String.fromCodePoint(Number(`0${code}`)) : reference,
  );
  if (!text.startsWith("<")) return text;
  return text
    .replace(/^(<\/?(?:[\w.-]+:)?)typeConstraint\b/, "$1allowedValues")
    .replace(attribute, (_, name: string, quote: string, value: string) =>
      name === "id" && tablePart.test(text) ? "" : ` ${name}=${quote}${adaptValue(name, value)}${quote}`,
    );
}

function adaptValue(name: string, value: string): string {
  if (name === "id" || name === "dmnElementRef") return asciiId(value);
  if (name === "href") return value.replace(/[^#]*$/, asciiId);
  const found = name.startsWith("xmlns") && version.exec(value);
  return found ? `https://www.omg.org/spec/DMN/20191111/${found[1] === "DMNDI" ? "DMNDI" : "MODEL"}/` : value;
}
