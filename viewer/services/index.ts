export * from "./api-client.ts";
export * from "./environment.ts";
export * from "./page-geometry.ts";
export * from "./page-text.ts";
export * from "./publication.ts";
export * from "./text-direction.ts";
export * from "./text-measuring.ts";
