import { linkMark, type ViewEffect } from "#diagram/core";

/** Applies the effect of a value to the element of a drawing. Texts are a matter of the label. */
export function applyEffect(element: SVGElement, effect: Exclude<ViewEffect, { kind: "text" }>): void {
  switch (effect.kind) {
    case "display":
      element.setAttribute("display", effect.value ? "inherit" : "none");
      break;
    case "link":
      // The editor follows the mark when the element is clicked.
      if (!element.hasAttribute(linkMark)) break;
      element.setAttribute(linkMark, effect.value);
      element.style.cursor = effect.value ? "pointer" : "default";
      break;
    default:
      if (effect.kind === "fill" && element.localName === "stop") fillStop(element, effect.value);
      else element.setAttribute(effect.kind, effect.value);
  }
}

/** The stop of a gradient takes the color; a radial gradient without a color becomes transparent. */
function fillStop(element: SVGElement, color: string): void {
  if (color) element.setAttribute("stop-color", color);
  const gradient = element.parentElement;
  if (gradient?.localName !== "radialGradient") return;
  for (const stop of gradient.querySelectorAll("stop")) {
    const opacity = [...stop.attributes].find(({ localName }) => localName === "default-stop-opacity")?.value;
    stop.setAttribute("stop-opacity", color ? opacity || "1" : "0");
  }
}
