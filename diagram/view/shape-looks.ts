/*
 * Keeps at most one change per aspect and shape, such as its opacity or the hiding of its labels.
 * Both setters build a decorator and hand it to one private method, which undoes the earlier
 * change under the same key and adds the new one only if it departs from the usual look.
 */
import type { Shape } from "#diagram/shapes";
import type { Decorations, Decorator } from "./decorations.ts";

/** What hosts change in how single shapes are drawn. It isn't part of the model. */
export class ShapeLooks {
  readonly #decorations: Decorations;
  /** By aspect and resource id. */
  readonly #resets = new Map<string, () => void>();

  constructor(decorations: Decorations) {
    this.#decorations = decorations;
  }

  /** @param value from 0, invisible, to 1, as usual */
  setOpacity(shape: Shape, value: number): void {
    // What isn't a number counts as 1, and the rest is clamped: 1.7 gives 1, -0.2 gives 0.
    const opacity = Number.isNaN(Number(value)) ? 1 : Math.min(1, Math.max(0, value));
    const names = ["fill-opacity", "stroke-opacity"];
    this.#set("opacity", shape, opacity < 1, ({ root }) => {
      for (const name of names) root.setAttribute(name, `${opacity}`);
      return () => {
        for (const name of names) root.removeAttribute(name);
      };
    });
  }

  showLabels(shape: Shape, isShown: boolean): void {
    this.#set("labels", shape, !isShown, ({ root }) => {
      const texts = root.querySelectorAll<SVGElement>(":scope > .stencils > .me text");
      for (const { style } of texts) style.display = "none";
      return () => {
        for (const { style } of texts) style.display = "";
      };
    });
  }

  #set(aspect: string, { resourceId }: Shape, isChanged: boolean, decorator: Decorator): void {
    const key = `${aspect} ${resourceId}`;
    // The old change goes first: its reset, run after the new decorator, could strip the
    // attributes just set.
    this.#resets.get(key)?.();
    this.#resets.delete(key);
    if (isChanged) this.#resets.set(key, this.#decorations.add(resourceId, decorator));
  }
}
