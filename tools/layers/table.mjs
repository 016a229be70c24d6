/**
 * @typedef {object} Layer
 * @property {string[] | "all"} [imports] The other folders that it may import, with their subfolders. Only the row of
 *   a subfolder can do without.
 * @property {string[]} [typeImports] Folders from which it may import types only.
 * @property {string[]} [testImports] Further folders that its tests may import.
 * @property {string[]} [order] Its subfolders, lowest first. Each imports only those before it.
 * @property {boolean} [isolated] Its subfolders don't import each other.
 * @property {string[]} [shared] Subfolders that the isolated ones may import all the same.
 * @property {string[]} [groups] Subfolders that only group modules: the doors lie one level deeper.
 */

/** The public parts of the embeddable elements. */
const embeddables = [
  ...["workflow", "case", "decision", "drd"].map((name) => `modelers/${name}`),
  ...["protocol", "definition", "controls", "designer", "client"].map((name) => `forms/${name}`),
  "richtext",
  "capture/widget",
  "viewer",
];

/**
 * Every top-level folder that holds code. A row for a subfolder restricts it further.
 *
 * @type {Record<string, Layer>}
 */
export const layers = {
  base: { imports: [] },
  shell: {
    imports: ["base"],
    order: [
      "theme",
      "desktop",
      "settings",
      "config",
      "context",
      "net",
      "json",
      "widgets",
      "credentials",
      "script-calls",
      "perspective",
      "signin",
      "start",
      "drawer",
      "organisations",
      "frame",
      "app",
    ],
  },
  content: { imports: ["shell", "base", "forms/client"] },
  perspectives: {
    imports: ["content", "shell", "base", ...embeddables],
    testImports: ["sandbox", "diagram"],
    isolated: true,
  },
  "perspectives/services": { isolated: true, shared: ["clients"] },
  app: { imports: ["perspectives", "content", "shell", "base"] },

  diagram: { imports: ["base"] },
  "diagram/plugins": { order: ["lanes", "routes", "shapes", "bpmn", "canvas", "edges", "tools"] },
  modelers: { imports: ["diagram", "base"] },
  "modelers/icons": { imports: [] },
  "modelers/kit": { imports: ["base", "modelers/icons"] },
  forms: {
    imports: ["richtext", "base"],
    testImports: ["sandbox"],
    order: ["protocol", "themes", "definition", "items", "controls", "designer", "client"],
  },
  "forms/designer": {
    order: [
      "layout",
      "schema",
      "document",
      "services",
      "base",
      "controls",
      "canvas",
      "dialogs",
      "palette",
      "properties",
      "toolbar",
      "preview",
      "element",
      "sample",
    ],
  },
  richtext: {
    imports: ["base"],
    order: ["html", "styles", "editing", "core", "ui", "tables", "charts", "plugins", "sample"],
    groups: ["plugins"],
  },
  capture: {
    imports: ["base"],
    testImports: ["diagram/testing", "sandbox"],
    order: ["engines", "library", "widget"],
    groups: ["engines"],
  },
  "capture/widget": {
    order: ["api", "page", "editing", "toolbar", "overlay", "viewer", "session", "frame", "sample"],
  },
  pdf: { imports: ["base"] },
  viewer: {
    imports: ["pdf", "base"],
    order: [
      "services",
      "texts",
      "store",
      "ui",
      "csr",
      "pages",
      "search",
      "compare",
      "export",
      "markups",
      "layout",
      "api",
      "sample",
    ],
  },

  host: { imports: [], typeImports: ["shell/desktop"] },
  sandbox: {
    imports: ["pdf"],
    testImports: ["diagram/stencilsets", "shell/config"],
    order: ["kernel", "tenant", "files", "documents", "models", "services", "samples"],
    groups: ["models", "services"],
  },

  journeys: { imports: "all" },
  tools: { imports: "all" },
};

/** Data that every layer may import. */
export const sharedData = /^(locales\/.+|package)\.json$/;

/** What tests and benchmarks of every layer may import. */
export const testTools = ["tools/bench"];
