import { type RefObject, useEffect, useEffectEvent } from "react";
import { keysOf } from "#base/keys";
import { isBehindDialog } from "../dialog/front-dialog.ts";

/** Ctrl S saves while the `bar` with the button for it is on the screen, and not behind a dialog. */
export function useSaveKey(bar: RefObject<HTMLElement | null>, save: () => unknown): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (keysOf(event) !== "mod+S" || !bar.current?.checkVisibility()) return;
    event.preventDefault();
    if (!isBehindDialog(bar.current)) save();
  });
  useEffect(() => {
    const abort = new AbortController();
    window.addEventListener("keydown", press, abort);
    return () => abort.abort();
  }, []);
}
