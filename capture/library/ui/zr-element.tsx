import { createElement, type HTMLAttributes, useInsertionEffect } from "react";
import { adoptSheet, sharedSheet } from "#base/styles";
import styles from "./library.css?inline";

/** One of the library's tags, such as zr-button. */
export function ZRElement({ tag, ...attributes }: { tag: `zr-${string}` } & HTMLAttributes<HTMLElement>) {
  useInsertionEffect(() => void adoptSheet(document, sharedSheet(styles)), []);
  return createElement(tag, attributes);
}
