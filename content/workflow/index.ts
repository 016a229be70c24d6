export * from "./capture-result.ts";
export * from "./list-answer.ts";
