import { useEffect, useState } from "react";
import { failureReason, request, serviceRequest } from "#shell/net";
import type { PreviewKind } from "./preview-kind.ts";

/** Content on its way into a preview. */
export type Content =
  | { state: "loading"; progress: number }
  | { state: "failed"; message: string }
  /** A picture or a document, at an address that only this page knows. */
  | { state: "file"; url: string }
  | { state: "json"; value: unknown }
  | { state: "text"; text: string };

const start: Content = { state: "loading", progress: 0 };

/** Loads content to look at. It is let go when the preview closes. `attempt` counts up to load it again. */
export function useContent(address: string, kind: PreviewKind, attempt: number): Content {
  const [content, setContent] = useState<Content>(start);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt loads the same.
  useEffect(() => {
    const ending = new AbortController();
    const { signal } = ending;
    const show = (next: Content) => !signal.aborted && setContent(next);
    const isFile = kind === "image" || kind === "pdf";
    let url = "";
    show(start);
    request(
      serviceRequest("get", address, { responseType: isFile ? "blob" : undefined, isAction: true, signal }),
      {
        quiet: true,
        progressKind: "download",
        onProgress: (progress) => show({ state: "loading", progress }),
      },
    ).then((answer) => {
      const { data, message } = answer;
      if (signal.aborted) return;
      if (message !== undefined)
        return show({ state: "failed", message: failureReason(answer).replaceAll("|", " ") });
      if (data instanceof Blob) {
        if (!isFile) return show({ state: "failed", message: "It isn't the text that it should be." });
        // The type decides what the browser does with it, so it isn't left to the service.
        const type = kind === "pdf" ? "application/pdf" : data.type;
        url = URL.createObjectURL(new Blob([data], { type }));
        return show({ state: "file", url });
      }
      if (typeof data !== "string") return show({ state: "json", value: data });
      if (kind === "json") console.log("Not a valid JSON", data);
      show({ state: "text", text: data });
    });
    return () => {
      ending.abort();
      URL.revokeObjectURL(url);
    };
  }, [address, kind, attempt]);
  return content;
}
