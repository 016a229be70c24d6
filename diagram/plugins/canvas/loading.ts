/*
 * Keeps one box above the canvas that shows either a waiting notice or a status, whichever came
 * last. Events set its class and text. A waiting notice stays until it is disabled or replaced,
 * while a status also starts a timer that hides it.
 */
import { themedColor } from "#base/palette";
import { I18N } from "#diagram/core";
import type { Plugin } from "#diagram/editor";

const defaultTimeout = 2000;

/** Shows a waiting notice or a status message above the canvas. */
export const loading: Plugin = {
  name: "DIAGRAM.Plugins.Loading",
  start(editor) {
    const { view, signal } = editor;
    const box = document.createElement("div");
    box.setAttribute("role", "status");
    box.hidden = true;
    view.fixedLayer.append(box);
    view.addStyles(`
      :is(.LoadingIndicator, .StatusIndicator):not([hidden]) {
        position: absolute;
        top: 12px;
        left: 50%;
        transform: translateX(-50%);
        padding: 4px 12px;
        border-radius: 6px;
        color: ${themedColor.ink};
        background: ${themedColor.raised};
        box-shadow: 0 1px 2px #17212B14, 0 2px 8px #17212B1F;
        font: 13px / 20px "IBM Plex Sans", system-ui, sans-serif;
      }
    `);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const show = (className: string, text: string) => {
      // Without this, the timer of an earlier status would hide the notice that replaced it.
      clearTimeout(timer);
      box.className = className;
      box.textContent = text;
      box.hidden = text === "";
    };
    const hide = () => show("", "");
    editor.registerOnEvent("loading.enable", ({ text }) =>
      show("LoadingIndicator", text ? `${text}...` : I18N.Loading.waiting),
    );
    editor.registerOnEvent("loading.disable", hide);
    editor.registerOnEvent("loading.status", ({ text, timeout = defaultTimeout }) => {
      // Returns before touching the box, so a notice that is already shown stays.
      if (!text) return;
      show("StatusIndicator", text);
      timer = setTimeout(hide, timeout);
    });
    // Keeps the timer from firing after the editor is gone.
    signal.addEventListener("abort", () => clearTimeout(timer));
  },
};
