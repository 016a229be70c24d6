import { fill, mountModelerForEachTest, selectRow } from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

const generated = { name: "mode", implementation: "as stored" };

testPopups([
  {
    stencil: "ServiceTask",
    property: "fields",
    stored: { fields: [{ name: "url", stringValue: "first", expression: "second" }, generated] },
    summary: "2 fields",
    shows: ["first", "as stored"],
    async edit() {
      await selectRow("url");
      await fill("String value", "");
    },
    edited: {
      fields: [{ name: "url", stringValue: "", expression: "second", implementation: "second" }, generated],
    },
  },
]);
