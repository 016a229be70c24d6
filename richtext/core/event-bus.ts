export interface FileDropDetail {
  /** The MIME type. */
  type: string;
  name: string;
  /** The text of a text file, a data URL for any other. */
  content: string;
  e: ClipboardEvent | DragEvent;
}

/** The events that have arguments. Any other name is a command, such as "insert-table". */
export interface EditorEvents {
  /** Raised before the document changes, while the selection is still as the user left it. */
  "before-change": [];
  /** Raised when subscribers are told, but without the cost of the text. */
  "content-change": [];
  /** Raised by `setHtml` and `replaceContent`, before the change is reported. */
  "document-replaced": [];
  keydown: [KeyboardEvent];
  selectionchange: [{ event: Event }];
  "drag-start": [{ e: DragEvent }];
  "drag-end": [{ e: DragEvent }];
  "drag-enter": [{ e: DragEvent }];
  "drag-over": [{ e: DragEvent }];
  "drag-leave": [{ e: DragEvent }];
  "drag-drop": [{ e: DragEvent }];
  "file-drop": [FileDropDetail];
  "text-drop": [string];
  "popup-opened": [Record<string, never>];
  "popup-closed": [{ isAnyPopupsStillOpen: boolean }];
}

export type EventArguments<Name extends string> = Name extends keyof EditorEvents
  ? EditorEvents[Name]
  : unknown[];
export type EventHandler<Name extends string> = (...values: EventArguments<Name>) => void;

type AnyHandler = (...values: never) => void;

/** Handlers run at once, in the order of subscribing. One that throws stops the rest. */
export class EventBus {
  /** The lists are replaced, never changed, so a handler may unsubscribe while its event is raised. */
  readonly #handlers = new Map<string, AnyHandler[]>();

  on<Name extends string>(name: Name, handler: EventHandler<Name>): () => void {
    this.#handlers.set(name, [...(this.#handlers.get(name) ?? []), handler]);
    return () => this.off(name, handler);
  }

  /** Without a handler, removes all handlers of the event. */
  off<Name extends string>(name: Name, handler?: EventHandler<Name>): void {
    const handlers = this.#handlers.get(name) ?? [];
    const first = handler && handlers.indexOf(handler);
    const rest = handler ? handlers.filter((_, index) => index !== first) : [];
    if (rest.length > 0) this.#handlers.set(name, rest);
    else this.#handlers.delete(name);
  }

  hasHandlers(name: string): boolean {
    return this.#handlers.has(name);
  }

  triggerEvent<Name extends string>(name: Name, ...values: EventArguments<Name>): void {
    for (const handler of this.#handlers.get(name) ?? []) (handler as EventHandler<Name>)(...values);
  }

  protected removeAllHandlers(): void {
    this.#handlers.clear();
  }
}
