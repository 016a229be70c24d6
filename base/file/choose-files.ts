import { givenFiles } from "./given-files.ts";

/** Lets the user pick files; empty if the user cancels. */
export function chooseFiles(accept: string): Promise<File[]> {
  const input = Object.assign(document.createElement("input"), { type: "file", multiple: true, accept });
  return new Promise((resolve) => {
    input.addEventListener("change", () => resolve(givenFiles(input.files)));
    input.addEventListener("cancel", () => resolve([]));
    input.click();
  });
}
