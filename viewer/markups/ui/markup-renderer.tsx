import { createElement, memo, type ReactNode } from "react";
import type { RenderProps, SvgAttributes, SvgNode } from "../render/svg-node.ts";
import { renderMarkup, toolOf } from "../tools/registry.ts";

/** Draws one markup, and again only when something that it shows has changed. */
export const MarkupRenderer = memo(
  function MarkupRenderer(props: RenderProps) {
    const drawn = renderMarkup(props);
    if (!drawn) return null;
    const { id, type } = props.markup;
    const lines = toolOf(type).isLine ? [drawn, ...drawn.children] : [];
    const d = lines.map((line) => (typeof line === "string" ? "" : (line.attributes.d ?? ""))).join("");
    return (
      <>
        {toReact(drawn)}
        {d && <path id={`${id}-target`} className="qv-ny-markup-target" d={d} />}
      </>
    );
  },
  (before, after) => {
    const now = inputsOf(after);
    return inputsOf(before).every((input, position) => input === now[position]);
  },
);

/** The store never changes a record in place, so identity tells whether one has changed. */
function inputsOf({ markup, markupsById, ...props }: RenderProps): unknown[] {
  return [
    markup,
    markupsById?.[markup.takeoff ?? ""],
    ...[
      props.groupMarkup,
      props.attributes,
      props.scaleFactor,
      props.backgroundColor,
      props.rasters,
      props.world,
    ],
    ...Object.values(props.worldToDeviceMatrix),
  ];
}

/** React's names of SVG attributes. It has none for "white-space", and writes that as it is given. */
const propNames = new Map([["white-space", "white-space"]]);

function toReact(content: SvgNode | string): ReactNode {
  if (typeof content === "string") return content;
  const props: SvgAttributes = {};
  for (const name in content.attributes) {
    const propName =
      propNames.get(name) ?? name.replace(/-(.)/g, (_, letter: string) => letter.toUpperCase());
    propNames.set(name, propName);
    props[propName] = content.attributes[name];
  }
  return createElement(content.tag, props, ...content.children.map(toReact));
}
