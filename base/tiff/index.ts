export * from "./draw-upright.ts";
export * from "./read-tiff.ts";
