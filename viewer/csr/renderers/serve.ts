import { messageOf } from "#base/result";
import {
  damagedFile,
  type PackedText,
  type RenderedPage,
  type Renderer,
  type RendererAnswer,
  type RendererCall,
} from "./renderer.ts";

/** Answers the page's calls in a worker, which holds one file for its whole life. */
export function serveRenderer<Assets = undefined>(
  open: (file: ArrayBuffer, assets: Assets) => Renderer | Promise<Renderer>,
): void {
  let renderer: Renderer;

  async function run(call: RendererCall): Promise<unknown> {
    if (call.operation === "text")
      return (
        renderer.text?.(call.index, call.hasPlaces) ??
        ({ text: "", corners: new Float32Array() } satisfies PackedText)
      );
    if (call.operation === "render")
      return {
        picture: await renderer.render(call.index, call.scale),
        links: renderer.links?.(call.index) ?? [],
        missingScripts: (await renderer.missingScripts?.(call.index)) ?? [],
      } satisfies RenderedPage;
    renderer = await open(call.file, call.assets as Assets);
    if (renderer.pages.length === 0) throw new Error(damagedFile);
    return renderer.pages;
  }

  const answer = (message: RendererAnswer, transfer: Transferable[] = []) =>
    postMessage(message, { transfer });
  addEventListener("message", ({ data }: MessageEvent<RendererCall>) =>
    run(data).then(
      (result) => {
        const { picture } = result as Partial<RenderedPage>;
        answer({ result }, picture instanceof ImageBitmap ? [picture] : []);
      },
      (error) => answer({ error: messageOf(error) }),
    ),
  );
}
