import { readImports } from "./imports.mjs";
import { layers, sharedData, testTools } from "./table.mjs";

const tableFile = "tools/layers/table.mjs";

/**
 * Checks source files against the table of layers.
 *
 * @param {Record<string, string>} sources The text of each file by its path in the checkout.
 * @returns {string[]} One message for each violation, with the rule's name in brackets.
 */
export function findViolations(sources) {
  const messages = new Set();
  /** For each folder, the folders beside it that it imports and one place where it does. */
  const graph = new Map();
  for (const [file, source] of Object.entries(sources)) {
    const from = locate(file);
    if (!from.top || from.layer?.imports === "all") continue;
    const unknown = unknownFolder(from);
    if (unknown) {
      messages.add(`[known folders] ${unknown} isn't in ${tableFile}. Add it where it belongs.`);
      continue;
    }
    for (const { target, line, isType } of readImports(file, source)) {
      const to = locate(target);
      if (sharedData.test(target)) continue;
      const isInternal = to.module === from.module;
      const broken = brokenSiblingRule(from, to) ?? (isInternal ? undefined : brokenRule(from, to, isType));
      if (broken) messages.add(`${file}:${line} imports ${target}\n  ${broken}`);
      if (broken || from.isTest || from.isSample) continue;
      const [own, other] = siblingFolders(file, target);
      if (other) graph.set(own, (graph.get(own) ?? new Map()).set(other, `${file}:${line}`));
    }
  }
  return [...messages, ...findCycles(graph)];
}

/** A file's place: its top-level folder, its subfolder, and the module, which is the folder that has the door. */
function locate(path) {
  const folders = path.split("/").slice(0, -1);
  const [top, subfolder] = folders;
  const layer = layers[top];
  const module = folders.slice(0, layer?.groups?.includes(subfolder) ? 3 : 2).join("/");
  const isTest = /\.(test|bench)\.|\/(testing|bench)[/.]/.test(path);
  const isSample = /\/sample[/.]/.test(path);
  return { path, top, subfolder, layer, module, isTest, isSample };
}

/** The folders that hold the two files and lie side by side; none if one file lies above the other. */
function siblingFolders(...files) {
  const [own, other] = files.map((file) => file.split("/").slice(0, -1));
  const depth = own.findIndex((name, index) => name !== other[index]);
  if (depth < 0 || depth >= other.length) return [];
  return [own, other].map((folders) => folders.slice(0, depth + 1).join("/"));
}

function unknownFolder({ path, top, layer, isTest }) {
  if (!layer) return `${top}/`;
  if (isTest) return undefined;
  for (const [folder, { order }] of Object.entries(layers)) {
    const subfolder = subfolderOf(path, folder);
    if (order && subfolder && !order.includes(subfolder)) return `${folder}/${subfolder}/`;
  }
  return undefined;
}

/** Between the subfolders of one folder. The files directly in it are its entry points, and assemble it. */
function brokenSiblingRule(from, to) {
  for (const [folder, { order, isolated, shared = [] }] of Object.entries(layers)) {
    const [own, other] = [from, to].map(({ path }) => subfolderOf(path, folder));
    if (!own || own === other || !isInside(to.path, folder)) continue;
    if (isolated && !shared.includes(other)) {
      const exception = shared.length > 0 ? `, only ${shared.join(", ")}` : "";
      return `[isolation] The folders in ${folder}/ never import each other${exception} (${tableFile}).`;
    }
    if (order && !from.isTest && order.indexOf(other) > order.indexOf(own)) {
      return `[order] In ${folder}/ a folder imports only those before it: ${order.join(", ")} (${tableFile}).`;
    }
  }
  return undefined;
}

function brokenRule(from, to, isType) {
  if (to.isTest && !from.isTest) return "[test code] Only tests and benchmarks import test code.";

  for (const name of [from.module, from.top]) {
    if (!layers[name]?.imports || isInside(to.path, name)) continue;
    const { imports, typeImports = [], testImports = [] } = layers[name];
    const allowed = [
      ...imports,
      ...(isType ? typeImports : []),
      ...(from.isTest ? [...testImports, ...testTools] : []),
    ];
    if (allowed.some((folder) => isInside(to.path, folder))) continue;
    const list = [...imports, ...typeImports.map((folder) => `types of ${folder}`)].join(", ");
    return `[layers] ${name}/ may import ${list ? `only ${list}` : "no other folder"} (${tableFile}).`;
  }

  // The files directly in a top-level folder assemble it.
  if (from.top === to.top && !from.subfolder) return undefined;

  const isDoor = ["index.ts", "define.ts"].some((name) => to.path === `${to.module}/${name}`);
  if (!isDoor && !to.isTest) return `[doors] Export it from ${to.module}/index.ts and import #${to.module}.`;
  return undefined;
}

const isInside = (path, folder) => path.startsWith(`${folder}/`);

/** The name of the folder directly in `folder` that holds the file. */
function subfolderOf(path, folder) {
  const [subfolder, ...rest] = isInside(path, folder) ? path.slice(folder.length + 1).split("/") : [];
  return rest.length > 0 ? subfolder : undefined;
}

/** Depth-first search; an edge back into the current path closes a cycle. */
function findCycles(graph) {
  const messages = [];
  const finished = new Set();
  const visit = (folder, path) => {
    if (path.includes(folder)) {
      const cycle = [...path.slice(path.indexOf(folder)), folder];
      const steps = cycle
        .slice(1)
        .map((next, index) => `${graph.get(cycle[index]).get(next)} imports ${next}`);
      messages.push(`${steps.join("\n")}\n  [cycles] Folders never import each other in a circle.`);
    } else if (!finished.has(folder)) {
      for (const next of graph.get(folder)?.keys() ?? []) visit(next, [...path, folder]);
      finished.add(folder);
    }
  };
  for (const folder of graph.keys()) visit(folder, []);
  return messages;
}
