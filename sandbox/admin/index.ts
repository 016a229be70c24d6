export * from "./administration.ts";
export * from "./directory.ts";
