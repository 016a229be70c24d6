import { type RefCallback, useCallback, useLayoutEffect, useRef } from "react";
import { serviceInjector } from "../base/config.ts";
import { LogService } from "../base/log-service.ts";
import {
  findStops,
  firstFocusable,
  isInputControl,
  isInputKey,
  type KeyboardStop,
  KeyStop,
  stopInNextRow,
} from "./keyboard-stops.ts";
import { chord, isSameChord, type KeyDef } from "./shortcut-service.ts";

const navigation = (commands: Record<string, string>): KeyDef[] =>
  Object.entries(commands).map(([keys, navCommand]) => ({ keyDesc: chord(keys), navCommand }));

const tabs = navigation({ Tab: "NEXTLOGICAL", "Shift+Tab": "PREVLOGICAL" });
const arrows = navigation({ ArrowUp: "UP", ArrowDown: "DOWN", ArrowLeft: "LEFT", ArrowRight: "RIGHT" });
const container = [...tabs, ...arrows, ...navigation({ Enter: "ENTEROPEN", Escape: "EXITCLOSE" })];

/** A container is one stop until Enter enters it, and Escape leaves it. A modal region keeps the focus. */
const keyMaps = new Map([
  ["DEFAULT", [...tabs, ...arrows]],
  ["CONTAINER", container],
  ["CONTAINERGRID", container],
  ["MODAL", [...tabs, ...arrows]],
]);

export interface KeyMapOptions {
  /** "Default", "Container", "ContainerGrid" or "Modal"; by default the host's attribute zr-keymap. */
  keymap?: string;
  /** Further definitions. Of several for one chord, the first that handles the key counts. */
  localmap?: readonly KeyDef[];
  /** Also handles keys that are pressed outside the region. */
  winscope?: boolean;
}

/** Turns a region into keyboard stops, and runs the definitions of its key map. */
export class ZRKeyMapDirective {
  localmap: readonly KeyDef[];
  readonly #named: readonly KeyDef[];
  readonly #isContainer: boolean;
  readonly #isModal: boolean;
  readonly #isGrid: boolean;
  #stops: KeyboardStop[] = [];
  /** The stop that has the focus; -1 while the focus hasn't entered the region. */
  #lastIndex = -1;

  /** Works until `signal` aborts. The host's content must exist. */
  constructor(
    private readonly host: HTMLElement,
    { keymap = host.getAttribute("zr-keymap") ?? "", localmap = [], winscope = false }: KeyMapOptions,
    signal: AbortSignal,
  ) {
    const name = keyMaps.has(keymap.toUpperCase()) ? keymap.toUpperCase() : "";
    this.localmap = localmap;
    this.#named = keyMaps.get(name) ?? [];
    this.#isContainer = name.startsWith("CONTAINER");
    this.#isGrid = name.startsWith("CONTAINERGRID");
    this.#isModal = name.startsWith("MODAL");
    if (keymap) host.setAttribute("zr-keymap", keymap);
    if (this.#isContainer && host.tabIndex === -1) host.tabIndex = 0;

    const observer = new MutationObserver(() => this.#rebuild());
    observer.observe(host, {
      childList: true,
      ...(this.#isModal && { subtree: true, attributeFilter: ["class", "style", "disabled"] }),
    });
    signal.addEventListener("abort", () => observer.disconnect());
    const scope: GlobalEventHandlers = winscope ? window : host;
    scope.addEventListener("keydown", (event) => this.keyDown(event), { signal });
    this.#rebuild();
    this.#focusFirstStop();
  }

  get lastStop(): KeyboardStop | undefined {
    return this.#stops[this.#lastIndex];
  }

  keyDown(event: KeyboardEvent): void {
    const definitions = [...this.#named, ...this.localmap].filter(({ keyDesc }) =>
      isSameChord(keyDesc, event),
    );
    // The observer misses changes deeper in a region that isn't modal, and a stop that is gone would trap the focus.
    if (definitions.length) this.#rebuild();
    if (!this.#stops.length) return;
    this.#lastIndex = this.#stops.findIndex(({ elem }) => elem.matches(":focus"));
    if (event.metaKey) return;
    if (!isInputControl(this.host) && isInputControl(event.target) && isInputKey(event)) {
      trace("Target is input and key is input compatible, so skipping keymap control.", "keyDown");
      return;
    }
    if (definitions.some((definition) => this.#run(definition, event))) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  #run({ testCommand, actionDownCommand, navCommand }: KeyDef, event: KeyboardEvent): boolean {
    if (testCommand?.(event) === false || actionDownCommand?.(event)) return true;
    if (!navCommand || (this.#isContainer && !this.lastStop && event.key !== "Enter")) return false;
    const logicalKind = this.#isContainer ? KeyStop.Tab : KeyStop.None;
    switch (navCommand.toUpperCase()) {
      case "NEXTLOGICAL":
        return this.#move(1, logicalKind);
      case "PREVLOGICAL":
        return this.#move(-1, logicalKind);
      case "ENTEROPEN":
        return !this.lastStop && this.#move(1, KeyStop.None);
      case "EXITCLOSE":
        if (this.#isContainer) this.host.focus();
        return this.#isContainer;
      case "DOWN":
        return this.#moveByArrow(1, this.#isGrid);
      case "UP":
        return this.#moveByArrow(-1, this.#isGrid);
      case "RIGHT":
        return this.#moveByArrow(1, false);
      case "LEFT":
        return this.#moveByArrow(-1, false);
      default:
        return false;
    }
  }

  /** False when the key goes on to the page: at the end of a region that doesn't wrap. */
  #move(direction: 1 | -1, kind: KeyStop): boolean {
    const wraps = this.#isContainer || this.#isModal;
    const stops = direction > 0 ? this.#stops : this.#stops.toReversed();
    const position = this.lastStop ? stops.indexOf(this.lastStop) : -1;
    const candidates = [
      ...stops.slice(position + 1),
      ...(wraps ? stops.slice(0, Math.max(position, 0)) : []),
    ];
    const found = candidates.find(
      (stop) =>
        kind === KeyStop.None || stop.kind === kind || (kind === KeyStop.Tab && stop.kind === KeyStop.None),
    );
    this.#focus(found);
    return wraps || found !== undefined;
  }

  /** Without arrow stops the key keeps its usual meaning, such as scrolling. */
  #moveByArrow(direction: 1 | -1, byRow: boolean): boolean {
    const arrowStops = this.#stops.filter(({ kind }) => kind === KeyStop.Arrow);
    if (!arrowStops.length) return false;
    if (!byRow || !this.lastStop) return this.#move(direction, KeyStop.Arrow);
    this.#focus(stopInNextRow(arrowStops, this.lastStop.elem, direction));
    return true;
  }

  #focus(stop: KeyboardStop | undefined): void {
    if (!stop) return;
    this.#lastIndex = this.#stops.indexOf(stop);
    stop.elem.focus();
    trace(`Focus on ${stop.elem.outerHTML.slice(0, 50)}`, "focus");
  }

  #rebuild(): void {
    this.#stops = findStops(this.host);
    this.#lastIndex = Math.min(this.#lastIndex, this.#stops.length - 1);
  }

  /** A region takes the focus only when it is modal, or the first thing on the page. */
  #focusFirstStop(): void {
    const first = firstFocusable(this.host.ownerDocument);
    if (first === this.host) this.host.focus();
    else
      this.#focus(
        this.#stops.find(({ elem }) => elem === first) ?? (this.#isModal ? this.#stops[0] : undefined),
      );
  }
}

/** A ref that makes its element the host of a `ZRKeyMapDirective`. A new `localmap` doesn't move the focus. */
export function useKeyMap({ keymap, localmap, winscope }: KeyMapOptions): RefCallback<HTMLElement> {
  const directive = useRef<ZRKeyMapDirective>(undefined);
  const latestMap = useRef(localmap);
  useLayoutEffect(() => {
    latestMap.current = localmap;
    if (directive.current) directive.current.localmap = localmap ?? [];
  });
  return useCallback(
    (host) => {
      if (!host) return;
      const controller = new AbortController();
      const options = { keymap, winscope, localmap: latestMap.current };
      directive.current = new ZRKeyMapDirective(host, options, controller.signal);
      return () => controller.abort();
    },
    [keymap, winscope],
  );
}

const trace = (text: string, operation: string) =>
  serviceInjector.get(LogService).trace(text, `ZRKeyMapDirective.${operation}`);
