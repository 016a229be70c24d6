/*
 * Turns a tree of elements into XML text, indented by two spaces for each level. Names in memory
 * already carry the fixed prefixes, so declaring these on the root is enough to resolve them. This
 * changes the root that was passed in.
 */
import { prefixes } from "./namespaces.ts";
import type { XmlElement } from "./xml-element.ts";

/** Writes a document, each element on a line of its own. */
export function printXml(root: XmlElement): string {
  for (const [namespace, prefix] of prefixes) {
    root.set(prefix ? `xmlns:${prefix}` : "xmlns", namespace);
  }
  const lines = ['<?xml version="1.0" encoding="UTF-8"?>'];
  print(root, "", lines);
  return `${lines.join("\n")}\n`;
}

function print({ name, attributes, children, text }: XmlElement, indent: string, lines: string[]): void {
  let tag = `${indent}<${name}`;
  for (const [key, value] of attributes) tag += ` ${key}="${escapeText(value, inAttributes)}"`;
  // Text is printed only for an element without children.
  if (children.length > 0) {
    lines.push(`${tag}>`);
    for (const child of children) print(child, `${indent}  `, lines);
    lines.push(`${indent}</${name}>`);
  } else {
    lines.push(text ? `${tag}>${escapeText(text, inText)}</${name}>` : `${tag}/>`);
  }
}

// XML parsers normalize line breaks, and turn them into spaces in attributes.
const inText = /[&<>\r]/g;
const inAttributes = /[&<>"\t\n\r]/g;

const names: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

/**
 * Characters without a named entity become numeric references, so a line break in an attribute is
 * written as "&#10;".
 */
const escapeText = (text: string, escaped: RegExp): string =>
  text.replace(escaped, (character) => names[character] ?? `&#${character.charCodeAt(0)};`);
