import { userEvent } from "vitest/browser";
import { control, fill, mountModelerForEachTest, selectRow } from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

const generated = { name: "mode", implementation: "as stored" };
const query = { name: "query", stringValue: "select *\nfrom claims" };

testPopups([
  {
    stencil: "ServiceTask",
    property: "fields",
    stored: { fields: [{ name: "url", stringValue: "first", expression: "second" }, generated, query] },
    summary: "3 fields",
    shows: ["first", "as stored"],
    async edit() {
      await selectRow("url");
      await fill("String value", "");
      await selectRow("query");
      await userEvent.type(
        control("textbox", "String value"),
        "{ControlOrMeta>}a{/ControlOrMeta}{ArrowRight}!",
      );
    },
    edited: {
      fields: [
        { name: "url", stringValue: "", expression: "second", implementation: "second" },
        generated,
        { ...query, stringValue: `${query.stringValue}!`, implementation: `${query.stringValue}!` },
      ],
    },
  },
]);
