/** The gesture in progress on a canvas, of which there is at most one. */
import type { ContextWith } from "../services/index.ts";

interface PointerSteps {
  move(event: PointerEvent): void;
  release(event: PointerEvent): void;
}

export class CurrentGesture {
  #controller: AbortController | undefined;

  constructor(private readonly context: ContextWith<"designer">) {}

  get isActive(): boolean {
    return this.#controller !== undefined;
  }

  /** Cancels the gesture before. A gesture takes away all that it shows when the signal aborts. */
  begin(): AbortSignal {
    this.end();
    this.#controller = new AbortController();
    const { signal } = this.#controller;
    window.addEventListener("blur", () => this.end(), { signal });
    return signal;
  }

  /** A gesture that hasn't started to record its result by now is cancelled. */
  end(): void {
    const controller = this.#controller;
    this.#controller = undefined;
    controller?.abort();
  }

  /** Follows a press until its release. Leaving the designer cancels it. */
  followPointer({ pointerId }: PointerEvent, signal: AbortSignal, { move, release }: PointerSteps): void {
    const options = { signal, capture: true };
    const finish = (event: PointerEvent) => {
      if (event.pointerId !== pointerId) return;
      release(event);
      this.end();
    };
    document.addEventListener(
      "pointermove",
      (event) => {
        if (event.pointerId !== pointerId) return;
        // The release was lost, such as to the menu that a Control-click opens on a Mac.
        if (event.buttons === 0) this.end();
        else move(event);
      },
      options,
    );
    document.addEventListener("pointerup", finish, options);
    document.addEventListener("pointercancel", () => this.end(), options);
    // A press on selected text would become a drag of the browser, which cancels the pointer.
    document.addEventListener("dragstart", (event) => event.preventDefault(), options);
    this.context.designer?.addEventListener("mouseleave", () => this.end(), { signal });
  }
}

/** The release that ends a drag also clicks, which would select what lies under it. */
export function ignoreClickOfRelease(): void {
  const stop = (event: Event) => event.stopPropagation();
  const options = { capture: true, once: true, signal: AbortSignal.timeout(0) };
  window.addEventListener("click", stop, options);
  // On a busy page the next press can come before the timeout.
  window.addEventListener("pointerdown", () => window.removeEventListener("click", stop, true), options);
}
