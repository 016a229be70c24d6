import { CONFIG } from "#diagram/core";
import type { Editor } from "./editor.ts";

interface KeyCombination {
  readonly keyAction: "down" | "up";
  /** Of "metactrl", which is Ctrl or Command, "alt" and "shift". */
  readonly metaKeys?: readonly unknown[];
  readonly keyCode: number;
}

interface ToggleButton {
  readonly pressed: boolean;
  toggle(pressed: boolean): void;
}

/** An action of a plugin, as it describes the action to the other plugins. All but the function and the keys is theirs to read. */
export interface PluginOffer {
  readonly name?: string;
  readonly description?: string;
  readonly icon?: string;
  readonly cls?: string;
  readonly group?: string;
  readonly index?: number;
  /** The sizes of the selection to which the action applies. */
  readonly minShape?: number;
  readonly maxShape?: number;
  readonly isEnabled?: () => boolean;
  readonly keyCodes?: readonly KeyCombination[];
  /** The keys flip the button, and the function gets it with its new state. */
  readonly toggle?: boolean;
  readonly buttonInstance?: ToggleButton;
  // biome-ignore lint/suspicious/noExplicitAny: it gets the key's event, or the button
  readonly functionality?: (...values: any[]) => void;
}

/** The type of the event that the keys raise, such as "key.event.down.metactrl.shift.90". */
export function createKeyCombEvent({ keyAction, metaKeys = [], keyCode }: KeyCombination) {
  const { META_KEY_META_CTRL, META_KEY_ALT, META_KEY_SHIFT } = CONFIG;
  const pressed = [META_KEY_META_CTRL, META_KEY_ALT, META_KEY_SHIFT].filter((key) => metaKeys.includes(key));
  return `key.event.${[keyAction, ...pressed, keyCode].join(".")}` as const;
}

/** Runs the offered function when its keys are pressed. */
export function registerOnKeyEvents(editor: Editor, offer: PluginOffer): void {
  const { functionality, toggle, buttonInstance } = offer;
  if (!functionality) return;
  const run = (event: object) => {
    if (!toggle || !buttonInstance) {
      functionality(event);
      return;
    }
    buttonInstance.toggle(!buttonInstance.pressed);
    functionality(buttonInstance, buttonInstance.pressed);
  };
  for (const keys of offer.keyCodes ?? []) editor.registerOnEvent(createKeyCombEvent(keys), run);
}
