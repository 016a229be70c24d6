/*
 * Carries events between the page and the modelers. Listeners are kept per event type in one
 * record on the bus, and a dispatch calls them synchronously in the order they were added.
 * `mirrorEvents` feeds some of an editor's own events into the same channel under the bus's names.
 * The listeners belong to the bus and not to an editor, so they stay when another editor takes
 * over, unless their signal ends them.
 */
import { Log } from "#diagram/core";
import type { Editor, EditorEvents } from "#diagram/editor";

type Callback = (this: unknown, payload: unknown) => void;

/** The event types of the bus. */
export const busEvents = {
  EVENT_TYPE_EDITOR_LOADED: "DIAGRAM-EDITOR-LOADED",
  EVENT_TYPE_SELECTION_CHANGE: "event-type-selection-change",
  EVENT_TYPE_DOUBLE_CLICK: "event-type-double-click",
  EVENT_TYPE_MOUSE_OUT: "event-type-mouse-out",
  EVENT_TYPE_MOUSE_OVER: "event-type-mouse-over",
  EVENT_TYPE_EDITOR_READY: "event-type-editor-ready",
  EVENT_TYPE_PROPERTY_VALUE_CHANGED: "event-type-property-value-changed",
  EVENT_TYPE_TOOLBAR_BUTTON_CLICKED: "event-type-toolbar-button-clicked",
  EVENT_TYPE_NAVIGATE_TO_PROCESS: "event-type-navigate-to-process",
  EVENT_TYPE_UNDO_REDO_RESET: "event-type-undo-redo-reset",
} as const;

/**
 * Pairs an editor's event with the bus's name for it: an editor's "dblclick" reaches listeners as
 * "event-type-double-click". `satisfies` rejects a key that the editor doesn't raise.
 */
const mirrored = {
  selectionchanged: busEvents.EVENT_TYPE_SELECTION_CHANGE,
  dblclick: busEvents.EVENT_TYPE_DOUBLE_CLICK,
  mouseout: busEvents.EVENT_TYPE_MOUSE_OUT,
  mouseover: busEvents.EVENT_TYPE_MOUSE_OVER,
  "editor.init.completed": busEvents.EVENT_TYPE_EDITOR_READY,
  propertyChanged: busEvents.EVENT_TYPE_PROPERTY_VALUE_CHANGED,
} as const satisfies Partial<Record<keyof EditorEvents, string>>;

/** The publish-and-subscribe channel between the page and the modelers of one kind. */
export function createEventBus() {
  const bus = {
    ...busEvents,
    listeners: {} as Record<string, { callback: Callback; scope: unknown }[]>,
    /** The editor that opened a model last. */
    editor: undefined as Editor | undefined,
    addListener(type: string, callback: Callback, scope?: unknown, signal?: AbortSignal): void {
      const listener = { callback, scope };
      // Makes a new array instead of pushing, so a dispatch under way finishes with the list it
      // began with. A listener added meanwhile hears the next event first.
      bus.listeners[type] = [...(bus.listeners[type] ?? []), listener];
      signal?.addEventListener("abort", () => {
        // Compares the record made above and not the callback, so a callback added twice is two
        // entries, each ending with its own signal.
        bus.listeners[type] = (bus.listeners[type] ?? []).filter((other) => other !== listener);
      });
    },
    /** A host's listener that fails keeps neither the others nor the modeler from going on. */
    dispatch(type: string, payload: unknown): void {
      for (const { callback, scope } of bus.listeners[type] ?? []) {
        try {
          callback.call(scope, payload);
        } catch (error) {
          Log.error('A listener of "%0" failed: %1', type, error);
        }
      }
    },
  };
  return bus;
}

export type EventBus = ReturnType<typeof createEventBus>;

/** Forwards an editor's events to the bus. */
export function mirrorEvents(bus: EventBus, editor: Editor): void {
  for (const [type, busType] of Object.entries(mirrored) as [keyof typeof mirrored, string][]) {
    editor.registerOnEvent(type, (event) => bus.dispatch(busType, event));
  }
}
