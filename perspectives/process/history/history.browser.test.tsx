import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { caseFamily, processFamily } from "#perspectives/process/services";
import { fakeService, pageOf } from "#perspectives/process/services/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { HistoryTabs } from "./history-tabs.tsx";
import { ObjectLogRow } from "./object-log-row.tsx";

const button = (name: string) => page.getByRole("button", { name, exact: true });

test("the history of a case instance has tasks and plan items only", async () => {
  const calls = fakeService(() => ({}));
  render(<HistoryTabs family={caseFamily} instanceId="c" />);
  await page.getByRole("tab", { name: "Plan Items" }).click();
  expect(
    page
      .getByRole("tab")
      .elements()
      .map((tab) => tab.textContent),
  ).toEqual(["Tasks", "Plan Items"]);
  await expect
    .poll(() => calls.at(-1)?.line)
    .toMatch(/v1\/case\/historic-plan-item-instances\?.*&caseInstanceId=c&/);
});

test("the tasks of all instances say whose they are, also after their end, and a copied one that it was terminated", async () => {
  const ended = { endTime: "2026-12-30T16:00:00Z", deleteReason: "Withdrawn" };
  const tasks = ["i1", "i2"].map((id) => ({
    id: `t-${id}`,
    name: "Assess",
    processInstanceId: id,
    ...(id === "i1" && ended),
  }));
  const instances = [
    { id: "i1", name: "Hail", endTime: "2026-12-30T16:00:00Z" },
    { id: "i2", name: "Theft" },
  ];
  fakeService((call) =>
    call.line.includes("/historic-task-instances?")
      ? pageOf("historic-task-instances", tasks, call)
      : pageOf("historic-process-instances", instances, call),
  );
  render(<HistoryTabs family={processFamily} />);
  await expect.element(page.getByRole("row", { name: /Assess Hail/ })).toBeVisible();
  await expect.element(page.getByRole("row", { name: /Assess Theft/ })).toBeVisible();
  getSelection()?.selectAllChildren(page.getByRole("row", { name: /Assess Hail/ }).element());
  expect(`${getSelection()}`).toMatch(/\tTerminated .*2026/);
});

test("an instance on the last page opens without encrypted values, its ticked variables are deleted, and the history comes back at that page", async () => {
  const instances = Array.from({ length: 25 }, (_, number) => ({
    id: `i${number}`,
    processDefinitionId: "k:3:9",
  }));
  const calls = fakeService((call) =>
    call.line.includes("/i24?")
      ? { id: "i24", variables: [{ name: "a b" }, { name: "kept", value: "s3cret", encryption: true }] }
      : pageOf("historic-process-instances", instances, call),
  );
  render(
    <>
      <HistoryTabs family={processFamily} />
      <OpenDialog />
    </>,
  );
  await page.getByRole("tab", { name: "Instances" }).click();
  await button("last page").click();
  await page.getByRole("row", { name: /^i24 k \(v\.3\)/ }).dblClick({ position: { x: 10, y: 10 } });
  await expect.element(page.getByRole("row", { name: /kept/ })).toHaveTextContent("TrueEncrypted");
  await page.getByLabelText("Select a b").click();
  await button("Delete").click();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect
    .poll(() => calls.map(({ line }) => line).filter((line) => line.startsWith("DELETE")))
    .toEqual(["DELETE /workflow/v1/process-instances/i24/variables/a%20b"]);

  render(<HistoryTabs family={processFamily} />);
  await expect.element(page.getByRole("row", { name: /^i24 k/ })).toBeVisible();
  await button("first page").click();
  await expect.element(page.getByRole("row", { name: /^i0 k/ })).toBeVisible();
});

test("an ended instance is still open when the history comes back", async () => {
  const instance = { id: "i", processDefinitionId: "k:3:9", endTime: "2026-12-30T16:00:00Z" };
  fakeService((call) => pageOf("historic-process-instances", [instance], call));
  render(<HistoryTabs family={processFamily} />);
  await page.getByRole("tab", { name: "Instances" }).click();
  await page.getByRole("row", { name: /^i k/ }).dblClick({ position: { x: 10, y: 10 } });
  await page.getByRole("tab", { name: "Activities" }).click();
  render(<HistoryTabs family={processFamily} />);
  await expect.element(page.getByRole("tab", { name: "Activities", selected: true }).nth(1)).toBeVisible();
  await button("Back to Instances").nth(1).click();
  await expect.element(page.getByRole("row", { name: /^i k/ })).toBeVisible();
});

test("an instance whose step has failed says so, and names the step where it started", async () => {
  const job = { id: "j", elementName: "Pay out", exceptionMessage: "No account" };
  fakeService((call) => {
    if (call.line.includes("/failedasync-jobs?")) return { _embedded: { "failedasync-jobs": [job] } };
    if (call.line.includes("/historic-activity-instances?"))
      return pageOf(
        "historic-activity-instances",
        [{ id: "a", activityId: "sid-1", activityName: "Claim received" }],
        call,
      );
    const instance = { id: "i", processDefinitionId: "k:3:9", startActivityId: "sid-1" };
    return call.line.includes("/i?") ? instance : pageOf("historic-process-instances", [instance], call);
  });
  render(<HistoryTabs family={processFamily} />);
  await page.getByRole("tab", { name: "Instances" }).click();
  await page.getByRole("row", { name: /^i k/ }).dblClick({ position: { x: 10, y: 10 } });
  await expect.element(page.getByText("Failed", { exact: true })).toBeVisible();
  await expect.element(page.getByText("Pay out: No account")).toBeVisible();
  await expect.element(page.getByText("Claim received")).toBeVisible();
});

test("a log row shows its depth, and expands to its log", async () => {
  const row = { indent: "1-4-2", objectId: "o7", type: "", category: "", status: "", log: ["Copied"] };
  render(
    <table>
      <tbody>
        <ObjectLogRow row={row} />
      </tbody>
    </table>,
  );
  await button("Expand").click();
  await expect.element(page.getByText("= = = > o7")).toBeVisible();
  await expect.element(page.getByText("Copied")).toBeVisible();
});
