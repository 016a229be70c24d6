import { messageOf } from "#base/result";
import {
  damagedFile,
  noText,
  type Renderer,
  type RendererAnswer,
  type RendererCall,
  readAsDataUrl,
} from "./renderer.ts";

/** Answers the page's calls in a worker, which holds one file for its whole life. */
export function serveRenderer<Assets = undefined>(
  open: (file: ArrayBuffer, assets: Assets) => Renderer | Promise<Renderer>,
): void {
  let renderer: Renderer;

  async function run(call: RendererCall): Promise<unknown> {
    if (call.operation === "text") return renderer.text?.(call.index) ?? noText;
    if (call.operation === "render") {
      const image = await renderer.render(call.index, call.scale);
      const canvas = new OffscreenCanvas(image.width, image.height);
      canvas.getContext("bitmaprenderer")?.transferFromImageBitmap(image);
      return {
        dataUrl: await readAsDataUrl(await canvas.convertToBlob()),
        links: renderer.links?.(call.index) ?? [],
        missingScripts: (await renderer.missingScripts?.(call.index)) ?? [],
      };
    }
    renderer = await open(call.file, call.assets as Assets);
    if (renderer.pages.length === 0) throw new Error(damagedFile);
    return renderer.pages;
  }

  const answer = (message: RendererAnswer) => postMessage(message);
  addEventListener("message", ({ data }: MessageEvent<RendererCall & { id: number }>) =>
    run(data).then(
      (result) => answer({ id: data.id, result }),
      (error) => answer({ id: data.id, error: messageOf(error) }),
    ),
  );
}
