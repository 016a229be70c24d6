/*
 * Puts the widget on a host page as a custom element. Host calls pass straight to one
 * AppComponent, whose events come back out as DOM events on the element. React draws that same app
 * into the element while it is attached. The app outlives each view, so a detached widget can
 * still take data and show it later.
 */
import { createElement } from "react";
import { createRoot, type Root } from "react-dom/client";
import type { FilmstripPosition, HostMethods, NavigationTarget } from "./api/host.ts";
import type { PageSet, WidgetDocumentInput } from "./api/input.ts";
import { Layout } from "./frame/layout.tsx";
import { adoptWidgetStyles } from "./frame/styles.ts";
import { AppComponent } from "./session/app-component.ts";

/** Its methods work before it is attached, and its batch stays while it is detached. */
export class ImageWidgetElement extends HTMLElement implements HostMethods {
  readonly #app = new AppComponent((type, detail) => this.dispatchEvent(new CustomEvent(type, { detail })));
  #view: Root | undefined;

  /**
   * Arrow functions as fields keep `this` when a host passes a method on by itself.
   */
  readonly init = (culture: string) => this.#app.init(culture);
  readonly setData = (documents: WidgetDocumentInput[]) => this.#app.setData(documents);
  readonly clearData = () => this.#app.clearData();
  readonly activateDocument = (target: NavigationTarget, index?: number | string) =>
    this.#app.activateDocument(target, index);
  readonly activatePage = (target: NavigationTarget, index?: number | string) =>
    this.#app.activatePage(target, index);
  readonly setPages = (pageSet: PageSet) => this.#app.setPages(pageSet);
  readonly activateField = (name: string) => this.#app.activateField(name);
  readonly activateCell = (name: string, rowIndex: number) => this.#app.activateCell(name, rowIndex);
  readonly deactivateField = () => this.#app.deactivateField();
  readonly autoCompleteTable = (table: string, rowIndex: number) =>
    this.#app.autoCompleteTable(table, rowIndex);
  readonly insertTableRows = (table: string, rowIndex: number, count: number) =>
    this.#app.insertTableRows(table, rowIndex, count);
  readonly deleteTableRows = (table: string, rowIndex: number, count: number) =>
    this.#app.deleteTableRows(table, rowIndex, count);
  readonly enableZur = (isOn: boolean) => this.#app.enableZur(isOn);
  readonly enableHighlightCaptured = (isOn: boolean) => this.#app.enableHighlightCaptured(isOn);
  readonly showFilmstrip = (position: FilmstripPosition) => this.#app.showFilmstrip(position);

  connectedCallback(): void {
    // Runs on every attachment, before the check for a view: a move can put the element under
    // another root, such as a shadow root, while its view lives on.
    adoptWidgetStyles(this);
    if (this.#view) return;
    this.#view = createRoot(this);
    this.#view.render(createElement(Layout, { app: this.#app }));
  }

  disconnectedCallback(): void {
    // An element that is only being moved is back by then.
    queueMicrotask(() => {
      if (this.isConnected) return;
      this.#view?.unmount();
      // An unmounted root can't render again, so the next connectedCallback has to make a new one.
      this.#view = undefined;
    });
  }
}
