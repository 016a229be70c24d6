/*
 * Builds a tree of XmlElement from XML text with an event-based parser. The handlers share a stack
 * of open elements: an opening tag is added to the element on top and pushed, a closing tag pops,
 * and text goes to the top.
 */
import { SaxesParser } from "saxes";
import { foreignName, prefixes } from "./namespaces.ts";
import { XmlElement } from "./xml-element.ts";
import { XmlProblem } from "./xml-problem.ts";

/** Far more than any process needs, and far less than it takes to exhaust the stack. */
const maxDepth = 500;

/** Parses a document and returns its root. Custom entities are refused, which rules out entity attacks. */
export function parseXml(text: string): XmlElement {
  const parser = new SaxesParser({ xmlns: true, position: true });
  const fail = (message: string): never => {
    throw new XmlProblem(message, parser.line, Math.max(1, parser.column));
  };
  let root: XmlElement | undefined;
  const open: XmlElement[] = [];
  let start = { line: 1, column: 1 };

  // The parser puts the position before its message, as in "3:7: ", which is cut off because
  // XmlProblem carries it separately.
  parser.on("error", ({ message }) => fail(message.replace(/^(undefined:)?\d+:\d+: /, "")));
  parser.on("doctype", () => fail("A document type declaration (DOCTYPE) isn't accepted. Remove it."));
  // The position is taken before the attributes are read, since these can span several lines.
  parser.on("opentagstart", ({ name }) => {
    start = { line: parser.line, column: parser.column - name.length };
  });
  parser.on("opentag", (tag) => {
    const element = new XmlElement(nameOf(tag.uri, tag.local));
    Object.assign(element, start);
    for (const { uri, local, prefix, value } of Object.values(tag.attributes)) {
      // Namespace declarations are dropped, as printXml writes its own.
      if (prefix !== "xmlns" && local !== "xmlns") {
        element.attributes.set(uri ? nameOf(uri, local) : local, value);
      }
    }
    root ??= element;
    open.at(-1)?.children.push(element);
    if (open.push(element) > maxDepth) fail("The elements are nested too deeply.");
  });
  parser.on("closetag", () => {
    open.pop();
  });
  const addText = (part: string) => {
    const element = open.at(-1);
    if (element) element.text += part;
  };
  parser.on("text", addText);
  parser.on("cdata", addText);
  parser.write(text).close();
  return root ?? fail("The document is empty.");
}

function nameOf(namespace: string, name: string): string {
  const prefix = prefixes.get(namespace);
  // BPMN's own prefix is the empty string, so only undefined means a foreign namespace.
  if (prefix === undefined) return foreignName(namespace, name);
  return prefix ? `${prefix}:${name}` : name;
}
