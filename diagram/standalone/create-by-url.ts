import { CONFIG } from "#diagram/core";
import { Editor, type EditorOptions } from "#diagram/editor";
import type { DiagramJson } from "#diagram/shapes";

type Options = Omit<EditorOptions, "id" | "model">;

interface IdentifiedModel extends DiagramJson {
  readonly id?: string;
}

/** What the server answers: a model, or a record that holds it together with its id. */
interface EditorConfig extends IdentifiedModel {
  readonly modelId?: string;
  readonly model?: IdentifiedModel;
}

declare global {
  interface Window {
    /** A page that defines it opens its editors itself. */
    onDiagramResourcesLoaded?(): void;
  }
}

/** Starts a page that shows one editor: opens the model whose id its address names, as in "?id=42". */
export async function init(options: Options): Promise<Editor | undefined> {
  if (window.onDiagramResourcesLoaded) {
    window.onDiagramResourcesLoaded();
    return undefined;
  }
  const [modelId = ""] = new URLSearchParams(location.search).values();
  return createByUrl(`./${CONFIG.SERVER_HANDLER_ROOT}/model/${encodeURIComponent(modelId)}/json`, options);
}

/** Fetches a model's JSON and opens it in a new editor. Undefined if the request fails or its answer isn't JSON. */
export async function createByUrl(url: string, options: Options): Promise<Editor | undefined> {
  const response = await fetch(url).catch(() => undefined);
  const config: EditorConfig | undefined = response?.ok && (await response.json().catch(() => undefined));
  if (!config) return undefined;
  const model = config.model ?? config;
  return new Editor({ ...options, id: config.modelId || model.id || model.resourceId, model });
}
