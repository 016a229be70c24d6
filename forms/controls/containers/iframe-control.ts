import { html, nothing } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import type { RuntimeCommand } from "#forms/protocol";
import { BoundUrl, type ConfigOf } from "../core/index.ts";
import { Container } from "./container.ts";
import base from "./iframe-control.css?inline";
import { getTitle, paneContainerDefaults } from "./pane-container.ts";

const defaults = () => ({
  ...paneContainerDefaults(),
  url: "",
  referrerPolicy: "no-referrer",
  /** The allowed features, separated by blanks. */
  sandbox: "",
});

/** The framed page may never lead away from the page that shows the form: what came instead could look like its sign-in. */
const withoutTopNavigation = (features: string): string =>
  features
    .split(/\s+/)
    .filter((feature) => !/^allow-top-navigation/i.test(feature))
    .join(" ");

/** Another web page in a frame. */
export class IFrameControl extends Container<ConfigOf<typeof defaults>> {
  static override styles = [...Container.styles, { base }];
  static override defaults = defaults;

  protected override readonly classPrefix = "kzr-iframe-container";

  readonly #url = new BoundUrl(this);

  override getInitialData(): Promise<void> {
    return this.#url.load();
  }

  override processMultiplePropertyPaths(command: RuntimeCommand): Promise<void> {
    return this.#url.follow(command);
  }

  protected override renderBody(): unknown {
    const { config } = this;
    const { href } = this.#url;
    if (!href) return nothing;
    // A new frame for a new address, since navigating a frame adds to the page's history.
    return keyed(
      href,
      html`<iframe
        class="kzr-iframe-element"
        title=${getTitle(config) || href}
        sandbox=${withoutTopNavigation(String(config.sandbox || ""))}
        referrerpolicy=${config.referrerPolicy}
        src=${href}
      ></iframe>`,
    );
  }
}
