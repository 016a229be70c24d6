/*
 * Checks that a slow answer to an earlier click can't displace what a later click opened, once for
 * edited models and once for the JSON dialog. Both tests hold back the first answer, let the
 * second one finish, and then release the first.
 */
import { FlowArrowIcon } from "@phosphor-icons/react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { JsonRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { fakeService } from "#perspectives/process/services/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { createEditedModel } from "./edited-model.ts";
import { showJsonAction } from "./model-actions.tsx";
import { type ModelKind, readModelVersion } from "./model-kind.ts";

const kind: ModelKind = {
  names: { one: "model", many: "models" },
  icon: FlowArrowIcon,
  path: "/models",
  listName: "models",
  filters: {},
  canImport: () => true,
  fileTypes: "",
  keyOf: () => "",
  open: (model) => model,
  import: (model) => model,
  convert: async () => failure(""),
};

const edited = createEditedModel(kind);

const Opened = () => <p>Open: {edited.useModel()?.id ?? "none"}</p>;

test("of two models that were opened in a row, the last one opens, and the first never takes its place", async () => {
  // The stream calls `start` while it is being constructed, so the real function is in place
  // before anything can call this one.
  let answerFirst = () => {};
  const held = new ReadableStream({
    start(body) {
      answerFirst = () => {
        body.enqueue(new TextEncoder().encode('{"modelContent":{}}'));
        body.close();
      };
    },
  });
  // The first request gets its response at once, but its body doesn't end before `answerFirst`
  // runs.
  fakeService(({ line }) => (line.includes("/first") ? new Response(held) : { modelContent: {} }));
  render(<Opened />);
  const first = edited.openStored({ id: "first" });
  await edited.openStored({ id: "second" });
  await expect.element(page.getByText("Open: second")).toBeVisible();
  // Closing makes the open model null again, as it was when the first opening began. A comparison
  // of the open model alone would then let the late answer in; only the check for the last turn
  // keeps it out.
  edited.close();
  answerFirst();
  await first;
  await expect.element(page.getByText("Open: none")).toBeVisible();
});

test("a dialog opens before its data, so that one that loads slowly never takes the place of the next", async () => {
  // Collects the resolvers in the order of the reads, so index 0 belongs to "first".
  const answers: ((json: Result<JsonRecord>) => void)[] = [];
  const { run } = showJsonAction(() => new Promise((resolve) => answers.push(resolve)));
  render(<OpenDialog />);
  for (const name of ["first", "second"]) {
    const model = readModelVersion({ id: name, key: name, name });
    if (model) run(model);
    await expect.element(page.getByRole("dialog", { name: `JSON of ${name}` })).toBeVisible();
  }
  // Answered in reverse order, so that the older read finishes last.
  answers[1]?.(success({ shown: "second" }));
  answers[0]?.(success({ shown: "first" }));
  await expect.element(page.getByRole("dialog", { name: "JSON of second" })).toHaveTextContent("shown");
  expect(page.getByRole("dialog").elements()).toHaveLength(1);
});
