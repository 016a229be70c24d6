import { createElement, type HTMLAttributes } from "react";
import { adoptSheet, sharedSheet, styleRootOf } from "#base/styles";
import styles from "./library.css?inline";

/** One of the library's tags, such as zr-button. */
export function ZRElement({ tag, ...attributes }: { tag: `zr-${string}` } & HTMLAttributes<HTMLElement>) {
  return createElement(tag, { ...attributes, ref: adoptStyles });
}

function adoptStyles(element: HTMLElement | null): void {
  if (element) adoptSheet(styleRootOf(element), sharedSheet(styles));
}
