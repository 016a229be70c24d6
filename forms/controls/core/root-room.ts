import { afterRelease, isButtonPressed } from "#base/clicks";

/** The contents of roots that have grown, each with what needs the room. */
const enlarged = new WeakMap<HTMLElement, RootRoom>();

/** The room that a popup or tooltip needs below the content of its root, which would cut it off. */
export class RootRoom {
  #content: HTMLElement | undefined;

  /** A root that is only as high as its content grows to this height. One of a fixed height can't. */
  make(root: HTMLElement, height: number): boolean {
    const content = root.shadowRoot?.querySelector<HTMLElement>(".kzr-form-control");
    if (!content) return false;
    content.style.minHeight = `${Math.ceil(height)}px`;
    enlarged.set(content, this);
    this.#content = content;
    if (root.clientHeight >= Math.floor(height)) return true;
    this.#giveBack();
    return false;
  }

  giveBack(): void {
    if (isButtonPressed()) afterRelease(this.#giveBack);
    else this.#giveBack();
  }

  readonly #giveBack = (): void => {
    const content = this.#content;
    if (content && enlarged.get(content) === this) content.style.minHeight = "";
    this.#content = undefined;
  };
}
