/*
 * Adds type declarations to the output of a Vite build. When the build starts, tsc writes a
 * declaration file for each source module into a temporary folder, and Rolldown then bundles these
 * into one file per entry, plus chunks for what entries share. The rest of the build goes on
 * meanwhile; `generateBundle` waits for the result and emits it, together with a file that teaches
 * React's JSX the tags. Relative paths start from the working directory, which has to be the root
 * of the project.
 */
import { execFile } from "node:child_process";
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { promisify } from "node:util";
import { rolldown } from "rolldown";
import { dts } from "rolldown-plugin-dts";
import type { Plugin } from "vite";
import type { Embeddable } from "./embeddables.ts";

const run = promisify(execFile);

/** Writes `<name>.d.ts` beside each entry's script, with what the entry exports and nothing else, and `react.d.ts`. */
export function declarations(embeddables: readonly Embeddable[]): Plugin {
  const entries = Object.fromEntries(embeddables.map(({ name, folder }) => [name, `${folder}/define.ts`]));
  let files: ReturnType<typeof declare> | undefined;
  return {
    name: "declarations",
    apply: "build",
    buildStart() {
      // The scripts are built meanwhile.
      files = declare(entries);
      // Without a handler, a rejection before `generateBundle` awaits the promise would count as
      // unhandled and could end the process. `files` itself stays rejected, so that the await
      // still throws and fails the build.
      files.catch(() => {});
    },
    async generateBundle() {
      for (const { fileName, source } of (await files) ?? [])
        this.emitFile({ type: "asset", fileName, source });
      this.emitFile({ type: "asset", fileName: "react.d.ts", source: reactTypes(embeddables) });
    },
  };
}

async function declare(entries: Readonly<Record<string, string>>) {
  mkdirSync(".cache", { recursive: true });
  // Each run has a folder of its own, so deleting it doesn't disturb another build.
  const folder = mkdtempSync(resolve(".cache/declarations-"));
  try {
    await declareModules(Object.values(entries), folder);
    // Without `await`, `finally` would delete the folder while Rolldown still reads from it.
    return await bundle(entries, folder);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Writes a declaration file for each module that the given ones import. */
async function declareModules(modules: string[], folder: string): Promise<void> {
  const config = join(folder, "tsconfig.json");
  // With `rootDir`, the output mirrors the project's tree, on which `declarationOf` relies:
  // `viewer/define.ts` becomes `viewer/define.d.ts` in the folder.
  const compilerOptions = {
    noEmit: false,
    declaration: true,
    emitDeclarationOnly: true,
    stripInternal: true,
    noCheck: true,
    rootDir: resolve("."),
    outDir: folder,
  };
  // The paths are absolute because tsc would resolve relative ones from the temporary folder,
  // where the configuration lies.
  const files = ["tools/layers/page-globals.ts", ...modules].map((file) => resolve(file));
  writeFileSync(
    config,
    JSON.stringify({ extends: resolve("tsconfig.page.json"), compilerOptions, include: [], files }),
  );
  // tsc prints its errors to stdout, which the message of the rejection leaves out.
  await run(process.execPath, ["node_modules/typescript/bin/tsc", "-p", config]).catch(({ stdout }) => {
    throw new Error(`The types can't be declared:\n${stdout}`);
  });
}

/** Bundled libraries, which hosts needn't install. In place of their types, what hosts may use of them. */
const libraries: Readonly<Record<string, string>> = {
  react: `
    export declare namespace JSX { type Element = object; }
    export type ReactNode = unknown;
    export type ComponentProps<Tag> = object;
    export type ComponentType<Props> = (props: Props) => ReactNode;
    export declare class Component<Props> {}
    export type RefCallback<Shown> = (element: Shown | null) => void;`,
  "decimal.js": "export default class Decimal { toNumber(): number; toFixed(digits?: number): string; }",
  "lit-html": "export type TemplateResult<Kind = unknown> = object; export declare const nothing: symbol;",
  "lit-html/static.js": "export type StaticValue = object;",
  "lit-html/directive.js":
    "export declare class Directive {} export type DirectiveResult<Kind = unknown> = object;",
};

const stringFile = "declare const strings: Record<string, Record<string, string>>; export default strings;";

async function bundle(entries: Readonly<Record<string, string>>, folder: string) {
  const { imports } = JSON.parse(readFileSync("package.json", "utf8")) as { imports: Record<string, string> };
  // `a.ts` and `a.tsx` become `a.d.ts`. Other names get the ending appended, so `a.json` becomes
  // `a.json.d.ts`. A path that is already absolute, as from a relative import, stays where it is.
  const declarationOf = (path: string) => resolve(folder, path.replace(/\.tsx?$|$/, ".d.ts"));
  const input = Object.fromEntries(
    Object.entries(entries).map(([name, module]) => [name, declarationOf(module)]),
  );
  const bundle = await rolldown({
    input,
    shimMissingExports: true,
    logLevel: "silent",
    experimental: { attachDebugInfo: "none" },
    plugins: [
      {
        name: "declared-modules",
        resolveId: {
          order: "pre",
          handler(id, importer) {
            if (!importer) return id;
            if (id.startsWith(".")) return declarationOf(join(dirname(importer), id));
            const alias = /^(#\w+)(?:\/(.*))?$/.exec(id);
            if (!alias) return id in libraries ? `${id}.library.d.ts` : { id, external: true };
            const target = imports[id] ?? imports[`${alias[1]}/*`];
            return target && declarationOf(target.replace("*", alias[2] ?? ""));
          },
        },
        load(id) {
          if (id.endsWith(".json.d.ts")) return stringFile;
          if (id.endsWith(".library.d.ts")) return libraries[id.slice(0, -".library.d.ts".length)];
          // Hosts without React have no such module. `react.d.ts` has these types for the others.
          return readFileSync(id, "utf8").replace(/^declare module "react" \{.*?^\}$/ms, "");
        },
      },
      ...dts({ dtsInput: true, emitDtsOnly: true, tsconfig: false }),
    ],
  });
  const { output } = await bundle.generate({
    entryFileNames: "[name].js",
    chunkFileNames: "types/[name].js",
  });
  const names = new Set(output.map(({ fileName }) => fileName));
  // A chunk's `imports` name other chunks and external packages, so a name that is no output file
  // is a package. One that no remaining type needs doesn't appear here.
  const missing = output.flatMap((file) =>
    file.type === "chunk" ? file.imports.filter((name) => !names.has(name)) : [],
  );
  if (missing.length > 0) throw new Error(`Hosts would need the types of ${missing.join(", ")}.`);
  return output.flatMap((file) =>
    file.type === "chunk" && file.fileName.endsWith(".d.ts")
      ? [{ fileName: file.fileName, source: file.code }]
      : [],
  );
}

/** Lets React components contain the elements, with their properties as props and a listener `on<name>` for each event. */
function reactTypes(embeddables: readonly Embeddable[]): string {
  // `forms-client` is lazy and has the same tag as `form-controls`. With both, the interface would
  // declare that tag twice.
  const elements = embeddables.filter(({ tag, isLazy }) => tag && !isLazy);
  // `form-controls` gets only the first type, `image-widget` also its listeners, and
  // `workflow-modeler` a third one, `{ vscode?: string }`.
  const propsOf = ({ tag, events, attributes = [] }: Embeddable) => {
    const element = `HTMLElementTagNameMap["${tag}"]`;
    const types = [
      `ElementProps<${element}>`,
      ...(events ? [`Listeners<${events}, ${element}>`] : []),
      ...attributes.map((name) => `{ ${name}?: string }`),
    ];
    return types.join(" & ");
  };
  // The import from "react" makes this text a module, so that `declare module "react"` adds to
  // React's types instead of replacing them. Importing the entries brings in their tags for
  // `HTMLElementTagNameMap`.
  return `import type { DetailedHTMLProps, HTMLAttributes } from "react";
${elements.map(({ name }) => `import "./${name}.js";`).join("\n")}

type ElementProps<Shown extends HTMLElement> = DetailedHTMLProps<HTMLAttributes<Shown>, Shown> &
  Partial<Omit<Shown, keyof HTMLElement>> & {
    [listener: \`on\${Lowercase<string>}\`]: ((event: any) => void) | undefined;
  };

type Listeners<Events, Shown> = {
  [Name in keyof Events & string as \`on\${Name}\`]?:
    | ((event: (Events[Name] extends Event ? Events[Name] : CustomEvent<Events[Name]>) & { target: Shown }) => void)
    | undefined;
};

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
${elements.map((element) => `      "${element.tag}": ${propsOf(element)};`).join("\n")}
    }
  }
}
`;
}
