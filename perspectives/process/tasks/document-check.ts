import { failure, type Result, success } from "#base/result";

/** The id of the frame in which a task shows the document editor. */
export const editorFrameId = "documentEditorFrame";

/** Milliseconds that the editor has for its answer. */
const answerTimeout = 10_000;

interface EditorClient {
  document: { hasChanged(onAnswer: (hasChanged: boolean) => void, includeUncommittedChanges: boolean): void };
}

/** The globals of the document editor's message client. */
const page = globalThis as {
  EditorAPI?: { getInstance(target: Window, origin: string): EditorClient };
  tovrelInstance?: EditorClient;
};

/** The frame window that `tovrelInstance` posts to. */
let connected: Window | undefined;

/** Succeeds if the document in the editor has no changes that completing the task would lose. */
export function checkDocument(editorOrigin: string): Promise<Result<true>> {
  const client = connect(editorOrigin);
  if (!client) {
    console.log("tovrelInstance not found!");
    return Promise.resolve(failure("Cannot find the document editor!"));
  }
  console.log("Found tovrelInstance!");
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(failure("The document editor didn't answer.")), answerTimeout);
    client.document.hasChanged((hasChanged) => {
      clearTimeout(timer);
      resolve(hasChanged ? failure("The document has changes. Save it in the editor first.") : success(true));
    }, true);
  });
}

/** A client is bound to one frame, so the frame of another task needs a new one. */
function connect(origin: string): EditorClient | undefined {
  const target = document.querySelector<HTMLIFrameElement>(`#${editorFrameId}`)?.contentWindow;
  if (!target) return undefined;
  if (target !== connected || !page.tovrelInstance)
    page.tovrelInstance = page.EditorAPI?.getInstance(target, origin);
  connected = target;
  return page.tovrelInstance;
}
