import { Component, type ComponentType, createRef, type KeyboardEvent, useEffect, useState } from "react";
import { createRoot } from "react-dom/client";
import { getFocusedElement, layerHost, takeEscape } from "#base/layers";
import { serviceInjector } from "../base/config.ts";
import { LanguageService } from "../base/language-service.ts";
import { ZRError } from "../base/zr-error.ts";
import { type DialogLayoutProps, type DialogProperties, DialogRef } from "./dialog.ts";
import { useKeyMap } from "./key-map.ts";
import { findStops } from "./keyboard-stops.ts";
import { ShortcutService } from "./shortcut-service.ts";
import { ZRElement } from "./zr-element.tsx";

export class ModalDialogService {
  readonly #open = new Set<DialogRef>();
  #count = 0;

  /**
   * Shows `layout`, usually `DefaultDialog`, inside `parent`: by default the host's dialog that has the focus, else the
   * page. When it closes, the focus returns to where it was.
   */
  openDialog(
    layout: ComponentType<DialogLayoutProps>,
    properties: DialogProperties,
    parent: Element = hostOfFocus(),
  ): DialogRef {
    const response = new DialogRef();
    const opener = getFocusedElement();
    const host = parent.appendChild(document.createElement("div"));
    const root = createRoot(host);
    root.render(
      <ModalDialogContainer elemId={`zr-dialog-${++this.#count}`} {...{ layout, properties, response }} />,
    );
    this.#open.add(response);
    response.afterClosed.subscribe(() => {
      this.#open.delete(response);
      host.remove();
      // React refuses to unmount a root while another renders, and an effect's cleanup may close a dialog.
      queueMicrotask(() => root.unmount());
      opener?.focus();
    });
    return response;
  }

  closeAll(): void {
    for (const dialog of [...this.#open].reverse()) dialog.close();
  }
}

/** The host's dialog that has the focus, outside of our own ones, or the page. */
function hostOfFocus(): Element {
  const focused = getFocusedElement() ?? document.body;
  return layerHost(focused.closest("zr-modal-dialog") ?? focused);
}

/** Hosts one dialog: its backdrop, its place on the screen, and its keys. */
export function ModalDialogContainer({
  layout: Layout,
  ...props
}: DialogLayoutProps & { layout: ComponentType<DialogLayoutProps> }) {
  const { elemId, properties, response } = props;
  const shortcuts = serviceInjector.get(ShortcutService);
  const [localmap, setLocalmap] = useState(() => shortcuts.getShortCuts());
  useEffect(() => shortcuts.localMapUpdateSubject$.subscribe(setLocalmap), [shortcuts]);
  const keyMap = useKeyMap({ keymap: "Modal", localmap });

  const onKeyDownCapture = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === "Tab" && !findStops(event.currentTarget).length) event.preventDefault();
    if (takeEscape(event) && properties.closeOnEscapeClick) response.close();
  };
  const backdrop = (
    <div
      id={`${elemId}-panel-backdrop`}
      className="zr-modal-panel-backdrop"
      aria-hidden
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => properties.closeOnBackdropClick && response.close()}
    />
  );
  const dialog = {
    role: "dialog",
    "aria-modal": true,
    "aria-label": properties.titleText,
    tabIndex: -1,
    ref: takeFocus,
  };

  return (
    <ZRElement tag="zr-modal-dialog" dir={serviceInjector.get(LanguageService).isRtl ? "rtl" : "ltr"}>
      <div
        id={`${elemId}-modal-window`}
        className={
          properties.dialogStatus === "Error" ? "zr-dialog-error-zindex" : "zr-dialog-default-zindex"
        }
        ref={keyMap}
        onKeyDownCapture={onKeyDownCapture}
      >
        {properties.dialogType === "Panel" ? (
          <div id={`${elemId}-modal-panel`}>
            <div id={`${elemId}-modal-frame`}>
              {backdrop}
              <div id={`${elemId}-layout`} className={panelClass(properties)} {...dialog}>
                <Layout {...props} />
              </div>
            </div>
          </div>
        ) : (
          <div id={`${elemId}-type`}>
            {backdrop}
            <div id={`${elemId}-modal`} className="zr-dialog-centered">
              <div id={`${elemId}-frame`} {...dialog}>
                <div id={`${elemId}-common`}>
                  <Layout {...props} />
                </div>
              </div>
            </div>
          </div>
        )}
      </div>
    </ZRElement>
  );
}

/** Holds the focus until the key map hands it to the first stop, if there is one. */
const takeFocus = (dialog: HTMLElement | null) => dialog?.focus();

function panelClass({ fullPanel, hidePanelFooter, smallPanel }: DialogProperties): string {
  if (fullPanel) return "zr-dlg-panel-full";
  return hidePanelFooter || smallPanel ? "zr-dlg-panel-sm" : "zr-dlg-panel";
}

/** A layout that is one empty container, into which a document script puts its own dialog. */
export class ScriptModalComponent extends Component<DialogLayoutProps> {
  /** Called once the container exists. */
  static modalInitialized: ((component: ScriptModalComponent) => void) | undefined;

  readonly #container = createRef<HTMLDivElement>();

  get container(): HTMLElement {
    if (!this.#container.current) throw new ZRError("Script modal container not initialized");
    return this.#container.current;
  }

  override componentDidMount(): void {
    ScriptModalComponent.modalInitialized?.(this);
  }

  override render() {
    return (
      <ZRElement tag="zr-scriptmodal">
        <div className="scriptmodal-container" ref={this.#container} />
      </ZRElement>
    );
  }
}
