import type { ServerResponse } from "node:http";

/** Answers with an error message that the page can show. */
export function sendProblem(response: ServerResponse, status: number, message: string): void {
  sendText(response, status, "application/json", JSON.stringify({ message }));
}

export function sendText(
  response: ServerResponse,
  status: number,
  type: string,
  text: string,
  caching: "no-store" | "no-cache" = "no-store",
): void {
  response.writeHead(status, {
    "content-type": `${type}; charset=utf-8`,
    "content-length": Buffer.byteLength(text),
    "cache-control": caching,
  });
  response.end(text);
}
