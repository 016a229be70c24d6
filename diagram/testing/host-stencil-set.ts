/*
 * Supplies a small stencil set for tests, with views written by hand as SVG text. Its rules go by
 * role: a Plant may contain stencils with the role Part, and a Pipe joins two of them. The views
 * bind the editor's namespace to the prefix ed, while the built-in views use dg, so code that
 * reads both has to go by the namespace and not by the prefix.
 */
import { diagramNamespace, type StencilJson, type StencilSetJson } from "#diagram/stencilsets";

export const svgView = (content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" xmlns:ed="${diagramNamespace}">${content}</svg>`;

/** Texts stand before the shapes, one has no id, and one fits a group. The extension shows only with its property. */
const machineView = svgView(`
  <g ed:minimumSize="60 40" font-family="monospace">
    <text id="text_name" x="50" y="30" ed:align="middle center" ed:fittoelem="inside" font-weight="bold"/>
    <text x="96" y="56" ed:align="bottom right" ed:anchors="right bottom" font-size="10">No. 1</text>
    <style>rect, button { stroke-width: 7px }</style>
    <rect id="body" x="0" y="0" width="80" height="60" fill="#fff" stroke="#000" ed:anchors="left right top bottom"/>
    <g id="inside"><rect x="10" y="5" width="80" height="50" fill="none" stroke="none" ed:anchors="left right top bottom"/></g>
    <g id="extension" display="none"><rect x="80" y="0" width="20" height="60" fill="#ccc" ed:anchors="right top bottom"/></g>
  </g>`);

/**
 * The docker at 10, 10 is the center of the circle, which spans 0 to 20 both ways. The view names
 * no magnets.
 */
const valveView = svgView(`
  <ed:docker ed:cx="10" ed:cy="10"/>
  <g>
    <circle cx="10" cy="10" r="10" fill="#fff" stroke="#000"/>
    <a><image xlink:href="/icons/valve.png" x="5" y="5" width="10" height="10"/></a>
  </g>`);

/**
 * The line has one inner vertex, at 50, 40, so marker-mid draws a single joint there. With refX
 * and refY at 2, the middle of the marker's circle lies on that vertex.
 */
const pipeView = svgView(`
  <defs><marker id="joint" refX="2" refY="2" markerWidth="4" markerHeight="4"><circle cx="2" cy="2" r="2"/></marker></defs>
  <g>
    <path d="M0 0L50 40L100 0" fill="none" stroke="#000" marker-mid="url(#joint)"/>
    <text id="text_name" ed:edgePosition="midTop"/>
  </g>`);

/**
 * Machine and Pipe share this object, which works because both views have a text with the id
 * text_name.
 */
const name = { id: "name", refToView: "text_name" };

/**
 * Press has an empty view and names Machine as its superId; its own name entry gives a value but
 * no refToView.
 */
const stencils: StencilJson[] = [
  {
    type: "node",
    id: "Plant",
    title: "Plant",
    mayBeRoot: true,
    view: "",
    layout: [{ type: "layout.plant" }],
  },
  { type: "node", id: "Site", title: "Site", mayBeRoot: true, view: "" },
  {
    type: "node",
    id: "Machine",
    title: "Maschine",
    groups: ["Anlagen"],
    ...{ title_en: "Machine", groups_en: ["Equipment"] },
    roles: ["Part"],
    view: machineView,
    serialize: { type: "serialize.machine" },
    deserialize: { type: "deserialize.machine" },
    properties: [
      name,
      { id: "extended", type: "Boolean", refToView: "extension" },
      { id: "Serial", prefix: "acme-plant", value: "none" },
    ],
  },
  {
    type: "node",
    id: "Press",
    title: "Press",
    superId: "Machine",
    roles: ["Part"],
    view: "",
    properties: [
      { id: "name", value: "Press" },
      { id: "tons", value: 20 },
    ],
  },
  { type: "node", id: "Valve", title: "Valve", roles: ["Part"], view: valveView },
  { type: "edge", id: "Pipe", title: "Pipe", view: pipeView, properties: [name] },
];

/** A stencil set as a host might write it: it shares no ids, icons or habits with the built-in ones. */
export const hostStencilSet: StencilSetJson = {
  namespace: "http://example.com/plant",
  stencils,
  rules: {
    containmentRules: [{ role: "Plant", contains: ["Part"] }],
    connectionRules: [{ role: "Pipe", connects: [{ from: "Part", to: "Part" }] }],
  },
};
