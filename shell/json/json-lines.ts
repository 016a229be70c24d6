import { isContainer } from "./outline.ts";

export interface JsonLine {
  depth: number;
  /** Name of the member that begins here, or null. */
  key: string | null;
  text: string;
  kind: "mark" | "string" | "boolean" | "other";
  /** The comma, where one follows. */
  after: "" | ",";
}

/** The lines of a value as indented JSON, one by one. Strings keep their line breaks, so they can be read. */
export function* jsonLines(
  value: unknown,
  depth = 0,
  key: string | null = null,
  after: JsonLine["after"] = "",
): Generator<JsonLine> {
  if (isContainer(value)) {
    const isList = Array.isArray(value);
    const [opening, closing] = isList ? ["[", "]"] : ["{", "}"];
    const names = isList ? null : Object.keys(value);
    const length = names ? names.length : (value as unknown[]).length;
    if (length === 0) {
      yield { depth, key, text: opening + closing, kind: "mark", after };
      return;
    }
    yield { depth, key, text: opening, kind: "mark", after: "" };
    for (let index = 0; index < length; index++) {
      const name = names ? (names[index] ?? "") : null;
      const child = name === null ? (value as unknown[])[index] : (value as Record<string, unknown>)[name];
      yield* jsonLines(child, depth + 1, name, index < length - 1 ? "," : "");
    }
    yield { depth, key: null, text: closing, kind: "mark", after };
    return;
  }
  const kind = typeof value === "string" || typeof value === "boolean" ? (typeof value as "string") : "other";
  yield { depth, key, text: typeof value === "string" ? `"${value}"` : String(value), kind, after };
}
