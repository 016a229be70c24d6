import { findMatches } from "./matches.ts";

addEventListener("message", ({ data }: MessageEvent<{ expression: RegExp; text: string }>) =>
  postMessage(findMatches(data.expression, data.text)),
);
