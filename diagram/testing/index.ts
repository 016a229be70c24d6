import "./dom-parser.ts";

export * from "./diagram.ts";
export * from "./host-stencil-set.ts";
export * from "./model.ts";
export * from "./random.ts";
