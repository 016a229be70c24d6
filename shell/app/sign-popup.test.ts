import { expect, test } from "vitest";
import { answerSignPopup } from "./sign-popup.ts";

test.each([
  ["popupredirect", "UUID|8f2c", "popup", { key: "PopupClosed|UUID|8f2c", close: true }],
  ["popupredirect", "UUID|8f2c", "reset", { key: "reset", link: { action: "signdoc", id: "8f2c" } }],
  ["popupredirect", "0a1b", null, { key: "reset", link: { action: "signature", id: "0a1b" } }],
  ["popupredirect", "", "reset", { key: "reset" }],
  ["signdoc", "8f2c", "popup", { key: "PopupClosed|UUID|8f2c", close: true }],
  ["signature", "0a1b", "popup", { key: "PopupClosed|0a1b", close: true }],
  ["signature", "0a1b", "PopupClosed|0a1b", {}],
  ["viewTask", "7", "popup", { key: "reset" }],
  ["", "", null, { key: "reset" }],
])("action %j with id %j while the key is %j", (action, id, key, answer) => {
  expect(answerSignPopup(action, id, key)).toEqual(answer);
});
