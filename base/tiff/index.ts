export * from "./read-tiff.ts";
