/** What a loaded page has to do with the popups in which documents are signed. */
interface SignPopupAnswer {
  /** For the window that opened the popup, or "reset". Without it the key stays as it is. */
  key?: string;
  /** This is the popup, and its work is done. */
  close?: boolean;
  /** The page came back outside of a popup and goes on with this deep link. */
  link?: { action: string; id: string };
}

/** @param key What libApp_signPopup holds: "popup" while a signing popup is open. */
export function answerSignPopup(action: string, id: string, key: string | null): SignPopupAnswer {
  const isPopup = key === "popup";
  switch (action) {
    case "popupredirect": {
      if (isPopup) return { key: `PopupClosed|${id}`, close: true };
      if (!id) return { key: "reset" };
      const [, uuid] = /^UUID\|(.*)$/.exec(id) ?? [];
      return { key: "reset", link: uuid ? { action: "signdoc", id: uuid } : { action: "signature", id } };
    }
    case "signdoc":
      return isPopup ? { key: `PopupClosed|UUID|${id}`, close: true } : {};
    case "signature":
      return isPopup ? { key: `PopupClosed|${id}`, close: true } : {};
    default:
      return { key: "reset" };
  }
}

/** Runs before anything is drawn. True when this page was a signing popup, which is now closing. */
export function completeSignPopup(): boolean {
  const query = new URLSearchParams(window.location.search);
  const action = query.get("action") ?? "";
  const key = "libApp_signPopup";
  const value = sessionStorage.getItem(key) ?? localStorage.getItem(key);
  const { key: answer, close = false, link } = answerSignPopup(action, query.get("id") ?? "", value);
  if (action === "popupredirect" && !close) {
    console.log(`Received popupredirect action, current value is ${value}, not closing window.`);
  }
  if (answer !== undefined) localStorage.setItem(key, answer);
  if (link) {
    query.set("action", link.action);
    query.set("id", link.id);
    window.history.replaceState(null, "", `?${query}`);
  }
  if (close) window.close();
  return close;
}
