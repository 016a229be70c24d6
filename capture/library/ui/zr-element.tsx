import { createElement, type HTMLAttributes } from "react";
import styles from "./library.css?inline";

/** One of the library's tags, such as zr-button. React adds the style sheet to its document once. */
export function ZRElement({ tag, ...attributes }: { tag: `zr-${string}` } & HTMLAttributes<HTMLElement>) {
  return (
    <>
      <style href="zr-library" precedence="zr-library">
        {styles}
      </style>
      {createElement(tag, attributes)}
    </>
  );
}
