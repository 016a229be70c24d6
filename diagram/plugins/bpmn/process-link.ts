import { svgNamespace } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { type Canvas, Node } from "#diagram/shapes";
import { bpmn11Namespace } from "#diagram/stencilsets";

/** A page, its folded corner and an arrow; the origin is the node's lower right corner. */
const symbol = `
  <path d="M-17 -19h8l4 4v11h-12z" fill="white"/>
  <path d="M-9 -19v4h4"/>
  <path d="M-14.5 -9.5h7m-2.5 -2.5l2.5 2.5l-2.5 2.5"/>`;

/** Shows a link symbol on each node whose property `refuri` holds a web address. */
export const processLink: Plugin = {
  name: "DIAGRAM.Plugins.ProcessLink",
  requires: [bpmn11Namespace],
  start(editor) {
    const { diagram, view, signal } = editor;
    const overlayId = (node: Node) => `processlink.urlref_${node.resourceId}`;
    let shown = new Map<Node, string>();
    // Forced after every edit, undo and load, so symbols also come and go with their nodes.
    editor.registerOnEvent("selectionchanged", ({ force }) => {
      if (!force) return;
      const wanted = findAddresses(diagram.canvas);
      for (const [node, address] of shown) {
        if (wanted.get(node) !== address) editor.handleEvents({ type: "overlay.hide", id: overlayId(node) });
      }
      for (const [node, address] of wanted) {
        if (shown.get(node) === address) continue;
        const link = createLink(address);
        editor.handleEvents({
          type: "overlay.show",
          id: overlayId(node),
          shapes: [node],
          node: link,
          nodePosition: "SE",
        });
      }
      shown = wanted;
    });
    // A gesture would capture the pointer, and the link would get no click.
    const keepPress = (event: Event) => {
      if (event.target instanceof Element && event.target.closest(".process-link")) event.stopPropagation();
    };
    view.marks.addEventListener("pointerdown", keepPress, { signal });
  },
};

function findAddresses(canvas: Canvas): Map<Node, string> {
  const addresses = new Map<Node, string>();
  for (const shape of canvas.getChildShapes(true)) {
    const address = shape.property("diagram-refuri");
    if (shape instanceof Node && isWebAddress(address)) addresses.set(shape, address);
  }
  return addresses;
}

/** Models come from anyone, so an address must not be able to run a script. */
const isWebAddress = (value: unknown): value is string =>
  typeof value === "string" &&
  !["", "undefined"].includes(value) &&
  /^https?:$/.test(URL.parse(value, document.baseURI)?.protocol ?? "");

function createLink(address: string): SVGElement {
  const link = document.createElementNS(svgNamespace, "a");
  const attributes = {
    class: "process-link",
    target: "_blank",
    rel: "noopener",
    "aria-label": address,
    fill: "none",
    stroke: "#17212B",
  };
  for (const [name, value] of Object.entries(attributes)) link.setAttribute(name, value);
  link.setAttributeNS("http://www.w3.org/1999/xlink", "xlink:href", address);
  link.innerHTML = symbol;
  return link;
}
