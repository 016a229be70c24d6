import { newId } from "#base/id";
import { readRecord, readText } from "#base/json";

/*
 * The client of the communications service's document editor, which runs in a frame of another origin. A call is a
 * message to the frame, and its reply carries the same id. There is no time-out: callers keep their own.
 */

/** Receives the `returnValue` of a reply. */
export type Callback = (returnValue: unknown) => void;

/** The connection to the editor in one frame. */
export class TovrelInstance {
  readonly windowToWhichMessagesWillBeSent: Window;
  readonly originToWhichMessagesWillBePosted: string;
  /** Open calls and subscriptions, by their id. */
  readonly callBacks = new Map<string, Callback>();
  readonly document = documentAPI(this);

  /** Listens until `signal` aborts, else for the life of the page. */
  constructor(target: Window, origin: string, signal?: AbortSignal) {
    this.windowToWhichMessagesWillBeSent = target;
    this.originToWhichMessagesWillBePosted = origin;
    window.addEventListener("message", (event) => this.handleMessage(event), { signal });
  }

  simpleCall(methodName: string, args: unknown[] | undefined, callback: Callback): void {
    if (typeof callback !== "function") throw new Error(`${methodName} expects a callback`);
    const uniqueIdentifier = newId();
    this.callBacks.set(uniqueIdentifier, callback);
    this.windowToWhichMessagesWillBeSent.postMessage(
      JSON.stringify({ uniqueIdentifier, methodName, args, action: "method call" }),
      this.originToWhichMessagesWillBePosted,
    );
  }

  /** Ignores messages of other windows and origins. Throws for one of the editor that isn't a valid reply. */
  handleMessage({ source, origin, data }: Pick<MessageEvent, "source" | "origin" | "data">): void {
    if (source !== this.windowToWhichMessagesWillBeSent || origin !== this.originToWhichMessagesWillBePosted)
      return;
    const { uniqueIdentifier, action, returnValue } = readRecord(parseMessage(data, origin));
    const id = readText(uniqueIdentifier);
    const callback = validateMethodResponse(this.callBacks.get(id), action);
    if (action !== "method subscribed") this.callBacks.delete(id);
    callback(returnValue);
  }
}

/** A page global, too. */
export const EditorAPI = {
  getInstance: (target: Window, origin: string, signal?: AbortSignal) =>
    new TovrelInstance(target, origin, signal),
};

function documentAPI(instance: TovrelInstance) {
  const call = (operation: string, args: unknown[] | undefined, callback: Callback): void =>
    instance.simpleCall(`EditorAPI.document.${operation}`, args, callback);
  const withFlag = (operation: string) => (callback: Callback, includeUncommittedChanges?: boolean) =>
    call(
      operation,
      includeUncommittedChanges === undefined ? undefined : [includeUncommittedChanges],
      callback,
    );
  return {
    hasChanged: withFlag("hasChanged"),
    save: withFlag("save"),
    implicitSave: withFlag("implicitSave"),
    getFirstRequiredEditArea: (callback: Callback) => call("getFirstRequiredEditArea", [], callback),
    navigateToFirstRequiredEditableArea: (callback: Callback, destination: unknown) =>
      call("navigateToFirstRequiredEditableArea", [destination], callback),
    registerTabNavCallback(callback: Callback) {
      console.log("%cReached client EditorAPI::registerTabNavCallback", "color: green");
      call("registerTabNavCallback", [], callback);
    },
    passTabNavControl: (callback: Callback, fromTop = true) => call("passTabNavControl", [fromTop], callback),
    addReplayEventListener: (callback: Callback, eventName: string) =>
      call("addReplayEventListener", [eventName], callback),
  };
}

function parseMessage(data: unknown, origin: string): unknown {
  try {
    return JSON.parse(String(data));
  } catch {
    throw new Error(
      `EditorAPI is unable to parse a message received from ${origin} as JSON. The data was '${data}'`,
    );
  }
}

function validateMethodResponse(callback: Callback | undefined, action: unknown): Callback {
  if (!callback) throw new Error("EditorAPI received a response with an unknown uniqueIdentifier");
  if (action !== "method response" && action !== "method subscribed")
    throw new Error(`EditorAPI received an unexpected action '${action}' in response.`);
  return callback;
}
