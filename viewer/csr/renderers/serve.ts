import { messageOf } from "#base/result";
import type { PackedText } from "#pdf";
import {
  damagedFile,
  type RenderedPage,
  type Renderer,
  type RendererAnswer,
  type RendererCall,
} from "./renderer.ts";

/** Milliseconds for which a search may hold up the page that is to be shown next. */
const textTime = 40;

const noPackedText: PackedText = { text: "", corners: new Float32Array() };

/** Answers the page's calls in a worker, which holds one file for its whole life. */
export function serveRenderer<Assets = undefined>(
  open: (file: ArrayBuffer, assets: Assets) => Renderer | Promise<Renderer>,
  describe: (error: unknown) => string = messageOf,
): void {
  let renderer: Renderer;

  async function readPages<Text>(
    first: number,
    read: (index: number) => Text,
    time = textTime,
  ): Promise<Text[]> {
    const texts: Text[] = [];
    const end = performance.now() + time;
    do {
      try {
        const index = first + texts.length;
        await renderer.prepare?.(index);
        texts.push(read(index));
      } catch (error) {
        // A damaged page fails the call that begins with it.
        if (texts.length === 0) throw error;
        break;
      }
    } while (first + texts.length < renderer.pages.length && performance.now() < end);
    return texts;
  }

  async function run(call: RendererCall): Promise<unknown> {
    if (call.operation === "plainTexts")
      return readPages(call.index, (index) => renderer.text?.(index, false).text ?? "");
    if (call.operation === "find")
      return readPages(
        call.index,
        (index) => renderer.find?.(index, call.expression) ?? noPackedText,
        call.time,
      );
    if (call.operation === "copy") return renderer.copy?.();
    if (call.operation !== "open") await renderer.prepare?.(call.index);
    if (call.operation === "text") return renderer.text?.(call.index, true) ?? noPackedText;
    if (call.operation === "showsMoreWords") return renderer.showsMoreWords?.(call.index) ?? true;
    if (call.operation === "render")
      return {
        picture: await renderer.render(call.index, call.scale),
        links: renderer.links?.(call.index) ?? [],
        missingScripts: renderer.missingScripts?.(call.index) ?? [],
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
        const { picture = result } = (result ?? {}) as Partial<RenderedPage>;
        const isMovable = picture instanceof ImageBitmap || picture instanceof ArrayBuffer;
        answer({ result }, isMovable ? [picture] : []);
      },
      (error) => answer({ error: describe(error) }),
    ),
  );
}
