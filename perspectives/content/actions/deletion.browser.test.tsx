import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { type ContentObject, readContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { useCallLog } from "#shell/net";
import { answerCalls } from "#shell/net/testing";
import { OpenDialog, openDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import DeleteAllDialog from "./delete-all-dialog.tsx";
import DeleteDialog from "./delete-dialog.tsx";

const button = (name: string) => page.getByRole("button", { name, exact: true }).last();
const file = { category: "file", type: "cms_file", name: "Offer.pdf" };
const read = (json: object) => readContentObject(json) as ContentObject;

test("a version that somebody has added since isn't deleted with the others without a question", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const newer = { ...file, id: "3", latest: true, version_no: "3.0" };
  const sent = answerCalls(({ line }) => {
    if (line.startsWith("DELETE")) return new Response(null, { status: 204 });
    if (line.endsWith("/2")) return { ...file, id: "2", latest: false };
    return line.endsWith("/3") ? newer : { _embedded: { collection: [newer] } };
  });
  const listed = read({ ...file, id: "2", latest: true, version_no: "2.0" });
  render(
    <>
      <DeleteDialog object={listed} recycle={false} onClose={() => {}} />
      <OpenDialog />
    </>,
  );
  await button("Delete").click();
  await expect.element(page.getByText("Delete version 3.0 of Offer.pdf")).toBeVisible();
  await button("Cancel").click();
  expect(sent.filter(({ line }) => line.startsWith("DELETE"))).toEqual([]);
});

test("a folder isn't emptied of more than the dialog has told", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  let total = 2;
  const sent = answerCalls(({ line }) =>
    line.startsWith("DELETE")
      ? new Response(null, { status: 204 })
      : { total, _embedded: { collection: [] } },
  );
  const folder = read({ id: "1", category: "folder", type: "cms_folder", name: "Offers" });
  render(<DeleteAllDialog folder={folder} onClose={() => {}} />);
  await expect.element(page.getByText("This deletes 2 objects.")).toBeVisible();
  total = 3;
  await button("Delete all").click();
  await expect.element(page.getByText("This deletes 3 objects.")).toBeVisible();
  const deletions = () => sent.filter(({ line }) => line.startsWith("DELETE")).length;
  expect(deletions()).toBe(0);
  await button("Delete all").click();
  await expect.poll(deletions).toBe(1);
});

test("what is canceled while the folder is read again isn't deleted", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const list = { total: 2, _embedded: { collection: [] } };
  let finish = () => {};
  const slow = new ReadableStream({
    start(controller) {
      finish = () => {
        controller.enqueue(new TextEncoder().encode(JSON.stringify(list)));
        controller.close();
      };
    },
  });
  const sent = answerCalls(() => (sent.length === 2 ? new Response(slow) : list));
  const folder = read({ id: "1", category: "folder", type: "cms_folder", name: "Offers" });
  render(<OpenDialog />);
  openDialog((close) => <DeleteAllDialog folder={folder} onClose={close} />);
  await expect.element(page.getByText("This deletes 2 objects.")).toBeVisible();
  await button("Delete all").click();
  await expect.poll(() => sent.length).toBe(2);
  await button("Cancel").click();
  finish();
  await expect.poll(() => useCallLog.getState().records.at(-1)?.status).not.toBe("RUNNING");
  // The deletion would be sent in the microtasks after the answer.
  await new Promise((resolve) => setTimeout(resolve));
  expect(sent.filter(({ line }) => line.startsWith("DELETE"))).toEqual([]);
});
