// The case modeler publishes all of this as the page global `EDITOR.UTIL`.
export * from "./model-walks.ts";
export * from "./shape-walks.ts";

/** The value of a parameter in the page's query, or "". A malformed escape stays as it is. */
export function getParameterByName(name: string, query = location.search): string {
  const literal = name.replace(/[^\w]/g, "\\$&");
  const value = new RegExp(`[?&]${literal}=([^&#]*)`).exec(query)?.[1] ?? "";
  return new URLSearchParams(`value=${value}`).get("value") ?? "";
}
