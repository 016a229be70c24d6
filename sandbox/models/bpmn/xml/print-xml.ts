import { namespaceOf, prefixes } from "./namespaces.ts";
import type { XmlElement } from "./xml-element.ts";

/** Writes a document, each element on a line of its own. */
export function printXml(root: XmlElement): string {
  const declared = new Map([...prefixes, ...foreignPrefixes(root)]);
  for (const [namespace, prefix] of declared) {
    root.set(prefix ? `xmlns:${prefix}` : "xmlns", namespace);
  }
  const lines = ['<?xml version="1.0" encoding="UTF-8"?>'];
  print(root, "", lines, (name) => {
    const namespace = namespaceOf(name);
    const local = name.slice(name.indexOf(" ") + 1);
    return namespace ? `${declared.get(namespace)}:${local}` : local;
  });
  return `${lines.join("\n")}\n`;
}

/** Names for the namespaces of other tools. */
function foreignPrefixes(root: XmlElement): [namespace: string, prefix: string][] {
  const found = new Set<string>();
  const collect = ({ name, attributes, children }: XmlElement): void => {
    for (const each of [name, ...attributes.keys()]) found.add(namespaceOf(each) ?? "");
    children.forEach(collect);
  };
  collect(root);
  found.delete("");
  return [...found].map((namespace, index) => [namespace, `ns${index + 1}`]);
}

function print(
  element: XmlElement,
  indent: string,
  lines: string[],
  qualified: (name: string) => string,
): void {
  const { attributes, children, text } = element;
  const name = qualified(element.name);
  let tag = `${indent}<${name}`;
  if (namespaceOf(element.name) === "") tag += ' xmlns=""';
  for (const [key, value] of attributes) tag += ` ${qualified(key)}="${escapeText(value, inAttributes)}"`;
  if (children.length > 0) {
    lines.push(`${tag}>`);
    for (const child of children) print(child, `${indent}  `, lines, qualified);
    lines.push(`${indent}</${name}>`);
  } else {
    lines.push(text ? `${tag}>${escapeText(text, inText)}</${name}>` : `${tag}/>`);
  }
}

// XML parsers normalize line breaks, and turn them into spaces in attributes.
const inText = /[&<>\r]/g;
const inAttributes = /[&<>"\t\n\r]/g;

const names: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

const escapeText = (text: string, escaped: RegExp): string =>
  text.replace(escaped, (character) => names[character] ?? `&#${character.charCodeAt(0)};`);
