export * from "./sample-publication.ts";
