import "./dom-parser.ts";

export * from "./diagram.ts";
export * from "./model.ts";
export * from "./random.ts";
