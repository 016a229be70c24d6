import { failure, type Result, success } from "#base/result";
import { EditorAPI, type TovrelInstance } from "./editor-api.ts";

/** The id of the frame that shows the document editor. A page has one at a time. */
export const editorFrameId = "documentEditorFrame";

/** Milliseconds that the editor has for its answer. */
const answerTimeout = 10_000;

/** Shorter, since an editor that didn't load mustn't keep its screen open. */
const leavingTimeout = 2000;

const page: { EditorAPI: typeof EditorAPI; tovrelInstance?: TovrelInstance } = Object.assign(globalThis, {
  EditorAPI,
});

/** The frame that `tovrelInstance` posts to, and what ends its listening. */
let connection: { target: Window; origin: string; end: AbortController } | undefined;

/** Calls the editor in the page's frame, uncommitted changes included. Gives the editor's answer. */
export function askEditor(
  operation: "hasChanged" | "save",
  timeout = answerTimeout,
): Promise<Result<unknown>> {
  const client = connect();
  if (!client) {
    console.log("tovrelInstance not found!");
    return Promise.resolve(failure("Cannot find the document editor!"));
  }
  console.log("Found tovrelInstance!");
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(failure("The document editor didn't answer.")), timeout);
    client.document[operation]((answer) => {
      clearTimeout(timer);
      resolve(success(answer));
    }, true);
  });
}

/** Succeeds if the document in the editor has no changes that leaving it would lose. */
export async function checkDocument(): Promise<Result<unknown>> {
  const hasChanged = await askEditor("hasChanged");
  return hasChanged.ok && hasChanged.data
    ? failure("The document has changes. Save it in the editor first.")
    : hasChanged;
}

/** False for an editor that doesn't answer. */
export async function hasUnsavedDocument(): Promise<boolean> {
  const hasChanged = await askEditor("hasChanged", leavingTimeout);
  return hasChanged.ok && Boolean(hasChanged.data);
}

/** A client is bound to one frame and origin, so another frame needs a new one. */
function connect(): TovrelInstance | undefined {
  const frame = document.querySelector<HTMLIFrameElement>(`#${editorFrameId}`);
  const target = frame?.contentWindow;
  if (!target) return undefined;
  const { origin } = new URL(frame.src);
  if (target !== connection?.target || origin !== connection.origin) {
    connection?.end.abort();
    connection = { target, origin, end: new AbortController() };
    page.tovrelInstance = page.EditorAPI.getInstance(target, origin, connection.end.signal);
  }
  return page.tovrelInstance;
}
