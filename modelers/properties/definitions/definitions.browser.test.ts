/*
 * Runs the popups for signal, message and escalation definitions through the shared table of popup
 * tests. The stored values cover JSON text, an empty string and a plain list.
 */
import { choose, fill, mountModelerForEachTest, press, selectRow } from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

testPopups([
  {
    property: "signaldefinitions",
    stored: JSON.stringify([{ id: "paid", name: "Paid", scope: "processInstance", note: "kept" }]),
    summary: "1 signal",
    shows: ["paid", "Paid", "processInstance"],
    async edit() {
      await selectRow("paid");
      await choose("Scope", "Global");
    },
    edited: [{ id: "paid", name: "Paid", scope: "global", note: "kept" }],
  },
  {
    property: "messagedefinitions",
    stored: "",
    summary: "Add",
    shows: ["Select a message, or add one."],
    // The new message has no `scope`, unlike a new signal.
    async edit() {
      await press("Add");
      await fill("Id", "reply");
    },
    edited: [{ id: "reply", name: "" }],
  },
  {
    property: "escalationdefinitions",
    stored: [{ id: "late", name: "Late" }],
    summary: "1 escalation",
    shows: ["late"],
    // Removing the last row stores null, not an empty list.
    async edit() {
      await selectRow("late");
      await press("Remove");
    },
    edited: null,
  },
]);
