import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { type ContentObject, readContentObject } from "#content/objects";
import { updateAppContext, useNotification } from "#shell/context";
import { useCallLog } from "#shell/net";
import { answerCalls } from "#shell/net/testing";
import { OpenDialog, openDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import DeleteForeverDialog from "../deleted/delete-forever-dialog.tsx";
import DeleteAllDialog from "./delete-all-dialog.tsx";
import DeleteDialog from "./delete-dialog.tsx";

const button = (name: string) => page.getByRole("button", { name, exact: true }).last();
const file = { category: "file", type: "cms_file", name: "Offer.pdf" };
const read = (json: object) => readContentObject(json) as ContentObject;

test("a version that somebody has added since isn't deleted with the others without a question", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const newer = { ...file, id: "3", latest: true, version_no: "2.0" };
  const sent = answerCalls(({ line }) => {
    if (line.startsWith("DELETE")) return new Response(null, { status: 204 });
    if (line.endsWith("/2")) return { ...file, id: "2", latest: false };
    return line.endsWith("/3") ? newer : { _embedded: { collection: [newer] } };
  });
  const listed = read({ ...file, id: "2", latest: true, version_no: "1.0" });
  render(
    <>
      <DeleteDialog object={listed} recycle={false} onClose={() => {}} />
      <OpenDialog />
    </>,
  );
  await button("Delete").click();
  await expect.element(page.getByText("Delete version 2.0 of Offer.pdf")).toBeVisible();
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

test("what was published of a folder's files goes with it, and what can't is named", async () => {
  updateAppContext({ baseUrl: "https://a.example", cssUrl: "https://css.example", useProxy: false });
  const listed = (id: string, parent_folder_id: string, ...chains: string[][]) => ({
    ...file,
    id,
    name: `${id}.pdf`,
    parent_folder_id,
    ancestor_ids: chains,
  });
  const files = [
    listed("own", "1", ["root", "1"]),
    listed("deep", "2", ["root", "1", "2"]),
    listed("kept", "9", ["root", "9"], ["root", "1"]),
  ];
  const policy = { name: "ComparableCantrixView" };
  const comment = { id: "m", type: "note", source: "p-own", comment: "Ask Ms Weiss" };
  const sent = answerCalls(({ line, body }) => {
    if (line === "DELETE /publication/api/v1/publications/p-deep") return 403;
    if (line.startsWith("DELETE")) return new Response(null, { status: 204 });
    if (line.includes("IN_TREE")) return { total: files.length, _embedded: { collection: files } };
    const id = /objectId=(\w+)/.exec(line)?.[1];
    if (id) return { _embedded: { "p:get_publications": [{ id: `p-${id}`, policy }] } };
    if (line.includes("/publications/")) return { id: line.replace(/.*\/|\?.*/g, ""), policy };
    const isOfOwn = JSON.stringify(body).includes('"source":"p-own"}');
    return { data: { markups: isOfOwn ? [comment] : [], saveMarkups: { saved: [], errors: [] } } };
  });
  const folder = read({ id: "1", category: "folder", type: "cms_folder", name: "Offers" });
  render(<DeleteDialog object={folder} recycle={false} onClose={() => {}} />);
  await button("Delete").click();
  await expect
    .poll(() => useNotification.getState().current?.text)
    .toMatch(/^Deleted Offers, but .*: deep\.pdf\./s);
  expect(sent.flatMap(({ line }) => (line.startsWith("DELETE") ? line.slice(7) : [])).sort()).toEqual([
    "/cms/instances/folder/cms_folder/1",
    "/publication/api/v1/publications/p-deep",
    "/publication/api/v1/publications/p-own",
  ]);
  const saved = sent.filter(({ body }) => JSON.stringify(body ?? "").includes("saveMarkups"));
  expect(saved.map(({ body }) => body)).toMatchObject([
    { variables: { markups: [{ id: "m", comment: "", deleted: true }] } },
  ]);
});

test("what was published is deleted, too, after a deletion whose answer was lost", async () => {
  updateAppContext({ baseUrl: "https://a.example", cssUrl: "https://css.example", useProxy: false });
  let attempts = 0;
  const sent = answerCalls(({ line }) => {
    if (line.startsWith("DELETE /cms") && attempts++ === 0) throw new Error("cut");
    if (line.startsWith("DELETE /pub")) return 204;
    if (line.startsWith("DELETE /v3")) return 403;
    if (line.startsWith("DELETE") || (attempts > 0 && line.includes("/versions"))) return 404;
    if (line.includes("/versions")) return { _embedded: { collection: [{ ...file, id: "1" }] } };
    const content = { "ac:get_artifact_content": { contentLinks: [{ id: "f1" }] } };
    const artifacts = [{ name: "pages", available: true, _embedded: content }];
    const _embedded = { "pa:get_publication_artifacts": artifacts };
    const published = { id: "p", policy: { name: "ComparableCantrixView" }, _embedded };
    if (line.includes("contains(")) return { _embedded: { "p:get_publications": [published] } };
    return line.startsWith("GET") ? published : { data: { markups: [] } };
  });
  const second = read({ ...file, id: "1", version_no: "2.0" });
  render(<DeleteDialog object={{ ...second, latest: false }} recycle={false} onClose={() => {}} />);
  await expect.element(page.getByText("delete only version 2.0 of the file: Offer.pdf?")).toBeVisible();
  await button("Delete").click();
  await expect.poll(() => useNotification.getState().current?.severity).toBe("error");
  await button("Delete").click();
  await expect.poll(() => useNotification.getState().current?.text).toBe("Deleted Offer.pdf.");
  expect(sent.slice(-2).map(({ line }) => line)).toEqual([
    "DELETE /v3/files/f1",
    "DELETE /publication/api/v1/publications/p",
  ]);
});

test("a service that doesn't list what is in a deleted folder deletes it, and the user is told what may be left", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  answerCalls(({ line }) => {
    if (line.startsWith("DELETE")) return 204;
    return line.startsWith("GET /cms") ? 404 : { data: { markups: [] } };
  });
  const folder = read({ id: "1", category: "folder", type: "cms_folder", name: "Offers" });
  render(<DeleteForeverDialog object={folder} onClose={() => {}} />);
  await button("Delete").click();
  await expect
    .poll(() => useNotification.getState().current?.text)
    .toMatch(/^Deleted Offers, but .*in Offers/s);
});
