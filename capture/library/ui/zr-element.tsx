import { createElement, type HTMLAttributes } from "react";
import { adoptSheet, sharedSheet, styleRootOf } from "#base/styles";
import styles from "./library.css?inline";

/** One of the library's tags, such as zr-button. */
export function ZRElement({ tag, ...attributes }: { tag: `zr-${string}` } & HTMLAttributes<HTMLElement>) {
  return createElement(tag, { ...attributes, ref: adoptLibraryStyles });
}

/** Brings the styles of the library's tags to where an element stands. */
export function adoptLibraryStyles(element: Element | null): void {
  if (element) adoptSheet(styleRootOf(element), sharedSheet(styles));
}
