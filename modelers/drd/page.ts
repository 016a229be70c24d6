/** The script for a page that is to be a modeler: it adds one, unless the page has it already. */
import "./define.ts";
import { tagName } from "./element.ts";

if (!document.querySelector(tagName)) {
  const focused = document.activeElement;
  const isControl = focused?.matches("a, button, iframe, input, select, textarea, :read-write");
  (focused && !isControl ? focused : document.body).append(document.createElement(tagName));
}
