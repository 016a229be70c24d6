/*
 * Holds docs/elements.md against the built modules in three ways. Its examples run in a browser
 * under the content security policy that its table states, they are compiled by TypeScript in
 * strict mode, and the members of the declared types are looked up in its text. The guide and the
 * declarations are read while the file loads, with paths relative to the working directory, so
 * build/elements must exist before the tests are collected.
 */
import { spawnSync } from "node:child_process";
import { mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { embeddables } from "../tools/vite/embeddables.ts";
import { twoPagePdf } from "../viewer/testing/files.ts";
import { elementsAddress, serveElements } from "./elements.ts";
import { watchProblems } from "./page-checks.ts";
import { launchBrowser, windowOptions } from "./running-app.ts";

const guide = readFileSync("docs/elements.md", "utf8");
/**
 * The line break must follow the language at once, so "js" doesn't pick up blocks marked "json".
 * The lazy match ends at the nearest closing fence, which keeps neighbouring blocks apart.
 */
const blocks = (language: string) =>
  [...guide.matchAll(new RegExp(`\`\`\`${language}\n(.+?)\`\`\``, "gs"))].map(([, script = ""]) => script);
const examples = blocks("js");

/** Listeners that use the details of events without a cast. */
const listeners = `
import "./elements/workflow-modeler.js";
import "./elements/case-modeler.js";
import "./elements/decision-modeler.js";
import "./elements/drd-modeler.js";
import "./elements/form-controls.js";
import "./elements/forms-designer.js";
import "./elements/image-widget.js";
import "./elements/viewer.js";

document.createElement("workflow-modeler").addEventListener("change", ({ data }) => data.isInitialState);
document.createElement("case-modeler").addEventListener("change", ({ data }) => data.isInitialState);
document.createElement("decision-modeler").addEventListener("change", ({ detail }) => detail.change.length);
document.createElement("drd-modeler").addEventListener("change", ({ detail }) => detail.change.length);
const designer = document.createElement("kzrd-designer");
designer.addEventListener("kzrd-form-locale-changed", ({ detail }) => detail.newLocale.length);
document.createElement("pxw-image-widget").addEventListener("cellActivated", ({ detail }) => detail.row);
window.addEventListener("cantrixView-markupsLoaded", ({ detail }) => detail.toFixed());
`;

/** The policy that the guide states for a module, on a page that allows nothing else but its own script. */
function policyOf(module: string): string {
  // Takes the first table row that names the module in backticks. Without such a row only the
  // basic policy below is left.
  const row = guide.split("\n").find((line) => line.startsWith("| `") && line.includes(`\`${module}.js\``));
  // The basis on which the guide's directives build: nothing is allowed except scripts from the
  // page and from the modules' address.
  const directives = new Map([
    ["default-src", "'none'"],
    ["script-src", "'self' https://elements.example"],
  ]);
  // A row starts with "|", so the split puts an empty text first, the module second and the policy
  // third.
  for (const directive of row?.split("|")[2]?.replaceAll("`", "").split(";") ?? []) {
    const [name = "", ...sources] = directive.trim().split(" ");
    // Sources are added to those already there. A row with "script-src 'unsafe-eval'" thus keeps
    // 'self' and the modules' address, while a directive that is new starts empty.
    directives.set(name, [directives.get(name) ?? "", ...sources].join(" "));
  }
  const text = [...directives].map((directive) => directive.join(" ")).join("; ");
  return text.replaceAll("https://elements.example", elementsAddress);
}

describe("the guide's examples", () => {
  let browser: Browser;
  beforeAll(async () => {
    browser = await launchBrowser();
  });
  afterAll(() => browser.close());

  test.each(embeddables)(
    "$name shows under the policy that the guide states",
    async ({ name, tag, selector }) => {
      // The controls alone show nothing.
      const script =
        examples.find((example) => example.includes(`/${name}.js"`)) ?? `import "./elements/${name}.js"`;
      const page = await browser.newPage(windowOptions());
      onTestFinished(() => page.close());
      const problems = watchProblems(page);
      await serveElements(page);
      // The script is a file of its own because the policy allows 'self' but no inline scripts.
      // The empty path is the page itself, and lease.pdf is there for an example that opens a
      // document.
      const answers = {
        "": ["text/html", '<!doctype html><script type="module" src="/host.js"></script>'],
        "host.js": ["text/javascript", script.replaceAll("./elements/", `${elementsAddress}/`)],
        "lease.pdf": ["application/pdf", twoPagePdf],
      } as const;
      for (const [path, [contentType, body]] of Object.entries(answers))
        await page.route(`http://foreign.test/${path}`, (route) =>
          route.fulfill({
            contentType,
            body: Buffer.from(body),
            headers: { "content-security-policy": policyOf(name) },
          }),
        );
      await page.goto("http://foreign.test/", { waitUntil: "networkidle" });
      // This module brings nothing visible of its own, so its definition is awaited instead of an
      // element.
      if (name === "form-controls") await page.waitForFunction((tag) => customElements.get(tag), tag ?? "");
      else
        await page
          .locator(selector ?? tag ?? "")
          .first()
          .waitFor();
      // Looked at last, so that problems from loading and from the first display both count.
      expect(problems).toEqual([]);
    },
  );

  test("compile in a strict TypeScript host", () => {
    // Lies inside the project, so packages that the examples import are found in the node_modules
    // folder further up.
    const host = resolve(".cache/typed-host");
    rmSync(host, { recursive: true, force: true });
    mkdirSync(host, { recursive: true });
    // Makes "./elements/…" in the examples lead to the build. The type "junction" matters on
    // Windows only, where such a link needs no special rights.
    symlinkSync(resolve("build/elements"), join(host, "elements"), "junction");
    const files = [
      ...examples.map((script, index) => [`example-${index}.ts`, script] as const),
      ...blocks("tsx").map((script, index) => [`react-${index}.tsx`, script] as const),
      ["listeners.ts", listeners] as const,
    ];
    for (const [name, script] of files) writeFileSync(join(host, name), script);
    // preserveSymlinks treats the modules as lying in the host's folder and not in build/elements.
    // The empty list of types keeps out global declarations, such as those of Node, that a host
    // may not have.
    const compilerOptions = {
      ...{ strict: true, noEmit: true, target: "es2022", module: "esnext", moduleResolution: "bundler" },
      ...{ jsx: "react-jsx", types: [], preserveSymlinks: true, exactOptionalPropertyTypes: true },
    };
    // Files are listed by name, so the compiler starts from exactly the ones written above.
    writeFileSync(
      join(host, "tsconfig.json"),
      JSON.stringify({ compilerOptions, files: files.map(([name]) => name) }),
    );
    // The compiler prints its errors to stdout, so empty output means success. If it couldn't be
    // started, stdout would be null, and the text "null" fails the check too.
    const { stdout } = spawnSync(process.execPath, ["node_modules/typescript/bin/tsc", "-p", host]);
    expect(`${stdout}`).toBe("");
  });
});

const declarations = readdirSync("build/elements", { recursive: true, encoding: "utf8" })
  .filter((name) => name.endsWith(".d.ts"))
  .map((name) => readFileSync(join("build/elements", name), "utf8"))
  .join("\n");

/** What each module offers to hosts, by the types that declare it. */
test.each([
  ["Workflow and case modeler", "ModelerElement WorkflowModelerElement ModelerConfig Endpoints"],
  ["Decision tables", "DecisionModelerElement DecisionModelerConfig DmnServiceConfig"],
  ["Decision requirement diagrams", "DrdModelerElement DrdModelerConfig DmnServiceConfig"],
  [
    "Forms",
    "FormClient FormClientConfig RuntimeConfig DesignConfig LocaleDefinition RenderFormParameters HostMembers",
  ],
  ["Rich text", "HtmlEditorOptions"],
  ["Image widget", "HostMethods WidgetEvents"],
  ["Document viewer", "ViewerHandle ViewerOptions ViewerEvents ViewerEntryArguments"],
])("the guide names all that hosts can use of: %s", (heading, types) => {
  // A heading that isn't found gives an empty section, so the type's members are all reported as
  // missing instead of being passed over.
  const section = guide.split(/^## /m).find((text) => text.startsWith(heading)) ?? "";
  // Whole words count: a member "key" isn't covered by "keys" in the text.
  const missing = types
    .split(" ")
    .flatMap((type) => membersOf(type).filter((name) => !new RegExp(`\\b${name}\\b`).test(section)));
  expect(missing).toEqual([]);
});

/**
 * Reads members from the declaration's text, relying on the layout of the .d.ts files: the body
 * ends at the first closing brace at the start of a line, and a member is indented by exactly two
 * spaces. Deeper lines belong to nested types and are skipped. "  readonly key?: string;" gives
 * "key", while "  private load(): void;" gives nothing, because a space follows "private".
 * Callbacks that the browser calls are left out, as hosts don't use them.
 */
function membersOf(type: string): string[] {
  const declaration = new RegExp(`^(?:declare )?(?:abstract )?(?:interface|class) ${type} .*?^}`, "ms");
  // unreachable throws, so a renamed or removed type fails the test by name.
  const [body] = declaration.exec(declarations) ?? expect.unreachable(`${type} isn't declared.`);
  return [...body.matchAll(/^ {2}(?:readonly |get |set )?(\w+)[?(:]/gm)]
    .map(([, name = ""]) => name)
    .filter((name) => !/^(?:constructor|(?:dis)?connectedCallback|attributeChangedCallback)$/.test(name));
}
