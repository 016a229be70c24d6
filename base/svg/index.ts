/**
 * Creates elements in the SVG namespace, without which browsers don't draw them; string children
 * become text nodes.
 */
export type Attributes = Record<string, string | number>;

export function svgElement(tag: string, attributes: Attributes, ...children: (Node | string)[]): SVGElement {
  const element = document.createElementNS("http://www.w3.org/2000/svg", tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, `${value}`);
  element.append(...children);
  return element;
}
