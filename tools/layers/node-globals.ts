// One file that refers to the DOM's types would make them visible to all Node code, and disable the check.
// @ts-expect-error If this is reported as unused, find that file with `tsc -p tsconfig.node.json --explainFiles`.
export type PageOnly = typeof document;
