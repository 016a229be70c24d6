/*
 * Renders an anchor whose address can depend on form properties. `BoundUrl` holds the address:
 * `getInitialData` loads it after the rule results, and `processMultiplePropertyPaths` passes
 * later changes on to it. Rendering then reads the current `href`.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import type { RuntimeCommand } from "#forms/protocol";
import { BoundUrl, type ConfigOf, ControlElement, declaration, inputDefaults } from "../core/index.ts";
import classic from "./link.classic.css?inline";
import base from "./link.css?inline";
import yelq from "./link.yelq.css?inline";

const defaults = () => ({
  ...inputDefaults(),
  url: "",
  referrerPolicy: "no-referrer",
  link: { active: "", hover: "", unvisited: "", visited: "" },
});

/** Opens a web address in a new window. */
export class Link extends ControlElement<ConfigOf<typeof defaults>> {
  static override styles = [{ base, yelq, classic }];
  static override defaults = defaults;

  readonly #url = new BoundUrl(this);

  override async getInitialData(isRebind: boolean): Promise<void> {
    await this.loadRuleResults(isRebind);
    await this.#url.load();
  }

  override processMultiplePropertyPaths(command: RuntimeCommand): Promise<void> {
    return this.#url.follow(command);
  }

  /**
   * Without a tooltip of its own, the link shows where it leads.
   */
  override getTooltipText(): string {
    return this.config.tooltip || this.#url.href;
  }

  override focus(options?: FocusOptions): void {
    this.find("a")?.focus(options);
  }

  protected override render(): unknown {
    const { link, labelStyle, referrerPolicy } = this.config;
    // A disabled link, or one without a usable address, gets no `href`, so a click leads nowhere.
    // The text below reads the address from `#url` again, so a disabled link without a label still
    // shows it.
    const href = this.isDisabled ? "" : this.#url.href;
    // Each state becomes a custom property for the stylesheet, for example `hover` becomes
    // `--link-hover-color`.
    const colors = Object.entries(link).map(([state, color]) => declaration(`--link-${state}-color`, color));
    return html`<div class="kzr-link-container" .style=${labelStyle}>
      <a
        class=${classNames("kzr-link-component kzr-has-tooltip", !href && "kzr-disabled")}
        .style=${colors.join("")}
        href=${href || nothing}
        role="link"
        aria-disabled=${!href}
        target="_blank"
        rel="noopener"
        referrerpolicy=${referrerPolicy}
      >${this.getAriaLabel() || this.#url.href}</a>
    </div>`;
  }
}
