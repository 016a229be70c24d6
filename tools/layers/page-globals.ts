// One package whose types refer to Node's would make them visible to all page code, and disable the check.
// @ts-expect-error If this is reported as unused, find that package with `tsc -p tsconfig.page.json --explainFiles`.
export type NodeOnly = typeof Buffer;
