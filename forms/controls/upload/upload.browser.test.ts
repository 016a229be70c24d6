/*
 * Drives upload controls in a browser, in mounted forms and in a grid: files are chosen or
 * dropped, an adapter transfers them, and the tests compare the chips, the progress panel, the
 * attachments' states and the data that the host holds. Several tests register an adapter whose
 * promises they settle by hand, so that they decide when and in which order transfers end. Storing
 * follows a transfer asynchronously, so its results are polled for or read after `settle`.
 */
import { afterEach, expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { ROW_ID } from "#forms/protocol";
import type { Repeater } from "../containers/index.ts";
import { column, rowsOf } from "../grid/sample.ts";
import { field } from "../sample/sample-form.ts";
import { describeInputContract } from "../testing/input-contract.ts";
import {
  findSeriousViolations,
  focusedElement,
  inside,
  mountForm,
  settle,
  shownError,
} from "../testing/mount-form.ts";
import { mountGrid } from "../testing/mount-grid.ts";
import { type FileUpload, setUploadAdapter } from "./index.ts";
import type { FileUploadProgressPanel } from "./progress-panel.ts";
import { sampleFileStore, uploadSample } from "./sample.ts";

/**
 * An entry as the form's data holds it, for files that are there before the test begins and need
 * no transfer.
 */
const stored = (name: string) => ({ attachmentId: `id-${name}`, name, size: 1, type: "text/plain" });

// The keys go to the second chip and delete it, so of the two files only a.txt is left in the
// changed value.
describeInputContract("An upload", {
  type: "upload",
  schema: { type: "array", items: { type: "object" } },
  value: [stored("a.txt"), stored("b.txt")],
  read: (control) =>
    [...control.shadowRoot.querySelectorAll(".kzr-chip-label")].map((chip) => chip.textContent),
  shown: ["a.txt", "b.txt"],
  keys: ["{Tab}{Tab}{ArrowRight}{Delete}"],
  changed: [stored("a.txt")],
});

// The center is found in the document rather than in a form, so it is taken away here, lest panels
// of one test show up in the next. A test that has shown no panel may have none.
afterEach(() => document.querySelector("qz5mc-notification-center")?.remove());

const file = (name: string) => new File([`content of ${name}`], name);
const states = ({ attachments }: FileUpload) => attachments.map(({ uploadState }) => uploadState);
const panelOf = (upload: FileUpload) => upload.fileUploadProgressPanel as FileUploadProgressPanel;

/**
 * Drops all the names as one gesture. Dispatching is synchronous, so what needs no transfer, such
 * as an error about the number of files, can be checked right after the call.
 */
function drop(upload: FileUpload, ...names: string[]) {
  const dataTransfer = new DataTransfer();
  for (const name of names) dataTransfer.items.add(file(name));
  upload.input?.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
}

test("chosen files are transferred and stored, refused ones only listed, and too many are an error", async () => {
  const { control, host } = await mountForm(uploadSample);
  const photos = control<FileUpload>("photos");
  // The photos control takes txt but not exe, so three files get listed and two of them are
  // stored.
  await userEvent.upload(photos.input as HTMLElement, [file("a.txt"), file("b.exe"), file("c.txt")]);
  await expect.poll(() => host.getData().photos).toMatchObject([{ name: "a.txt" }, { name: "c.txt" }]);
  const content = sampleFileStore.get(photos.attachments[0]?.attachmentId ?? "");
  expect(new TextDecoder().decode(content)).toBe("content of a.txt");
  expect(photos.shadowRoot.querySelectorAll(".kzr-chip-success")).toHaveLength(2);
  expect(inside(panelOf(photos), "[role=status]")).toHaveTextContent("2 of 3 files uploaded");
  await userEvent.keyboard("{Enter}");
  expect(inside(panelOf(photos), "[data-result=error]")).toBeVisible();
  expect(await findSeriousViolations(photos.notificationCenter)).toEqual([]);

  // A refused file doesn't count towards the limit of 3. With two files stored, two more would
  // make 4, so neither is added and the list keeps its three entries. The single file dropped next
  // makes 3, which clears the error.
  drop(photos, "d.txt", "e.txt");
  expect(shownError(photos)).toBe("Maximum number of files: 3 files");
  expect(photos.attachments).toHaveLength(3);
  drop(photos, "d.txt");
  expect(shownError(photos)).toBe("");
  // The report's control has drag and drop turned off, so the dropped file is ignored although its
  // type would fit.
  drop(control("report"), "report.pdf");
  expect(control<FileUpload>("report").attachments).toEqual([]);
});

test("without an adapter an upload fails and stores nothing, until a retry finds one", async () => {
  // Overriding `prepare` leaves the root without an adapter, so the transfer reports its failure
  // without ever starting.
  const { control, root, sent } = await mountForm({ ...uploadSample, prepare: undefined });
  const photos = control<FileUpload>("photos");
  drop(photos, "a.txt");
  await settle();
  expect([states(photos), sent("change")]).toEqual([["FAILED"], []]);

  // The adapter is looked up anew for each transfer, so one that is registered after the failure
  // serves the retry.
  setUploadAdapter(root, { upload: async (chosen) => void (await chosen.text()) });
  inside(photos, ".kzr-chip-error .kzr-file-upload-chip-icon-restart").click();
  await expect.poll(() => states(photos)).toEqual(["SUCCESS"]);
  expect(focusedElement()).toHaveClass("kzr-chip-success");
});

test("a stopped or removed transfer is aborted, and its late end changes nothing", async () => {
  const transfers: { signal: AbortSignal; end(): void; fail(): void }[] = [];
  const { control, root, sent } = await mountForm(uploadSample);
  // A root has one adapter, so this one replaces the sample's. Its transfers stay open until the
  // test settles them, and are kept in the order of the dropped files.
  setUploadAdapter(root, {
    upload: (_file, { signal }) => new Promise((end, fail) => transfers.push({ signal, end, fail })),
  });
  const photos = control<FileUpload>("photos");
  drop(photos, "a.txt", "b.txt", "c.txt");
  transfers[0]?.fail();
  inside(photos, ".kzr-chip:last-child .kzr-chip-remove").click();
  await settle();
  inside(panelOf(photos), ".kzr-file-upload-progress-panel-header-file-stop").click();
  // The first promise has already been rejected, so ending it again has no effect. The other two
  // are aborted by now: c.txt through its chip and b.txt through the panel. Their late success
  // must not be reported, which leaves a.txt failed and b.txt waiting.
  for (const { end } of transfers) end();
  await settle();
  expect(transfers.map(({ signal }) => signal.aborted)).toEqual([false, true, true]);
  expect([states(photos), sent("change")]).toEqual([["FAILED", "WAITING"], []]);
});

test("a transferred file that the form's data doesn't take has failed", async () => {
  const { control, host } = await mountForm(uploadSample);
  const { handleRequest } = host;
  // The transfer itself succeeds; only the message that would store its result is rejected. Other
  // requests still reach the host, among them the one that reads the present list.
  host.handleRequest = (request) =>
    request.data.event === "change" ? Promise.reject(new Error("No connection")) : handleRequest(request);
  const photos = control<FileUpload>("photos");
  drop(photos, "a.txt");
  await expect.poll(() => [states(photos), shownError(photos)]).toEqual([["FAILED"], "No connection"]);
});

test("transfers that outlast their grid cell add to the stored list, within the limit", async () => {
  // The additional `url` shows whether an entry that was stored earlier is kept whole when files
  // are added to its list.
  const old = { ...stored("old.txt"), url: "kept" };
  const fileUpload = { maxFileCount: 3, supportedFileTypes: "txt" };
  const form = await mountGrid(
    { columns: [column(100, "upload", "orders.files", "Files", { fileUpload })] },
    {
      schema: { type: "object", properties: { orders: rowsOf("order") } },
      additionalSchemas: [{ $id: "order", properties: { files: { type: "array" } } }],
      data: {
        orders: [
          { [ROW_ID]: "a", files: [old] },
          { [ROW_ID]: "b", files: [] },
        ],
      },
    },
  );
  const ends: (() => void)[] = [];
  setUploadAdapter(form.root, { upload: () => new Promise((end) => ends.push(end)) });
  const uploads: FileUpload[] = [];
  // Deselecting the row takes the cell's control away while its transfer is still open. Each pass
  // therefore works with a control of its own, which knows only old.txt and its own new file.
  for (const name of ["a.txt", "b.txt", "c.txt"]) {
    await form.grid.selection.selectRow("a");
    const upload = form.control<FileUpload>("orders.files_a");
    uploads.push(upload);
    drop(upload, name);
    await form.grid.selection.deselectRows();
  }
  // The transfers end as c, b, a. With old.txt the list grows to 2 and then 3 files, which is the
  // limit, so a.txt would be the fourth and fails. The controls are compared in the order a, b, c,
  // at index 1, since old.txt has index 0.
  for (const end of ends.reverse()) end();
  await expect
    .poll(() => uploads.map((upload) => states(upload)[1]))
    .toEqual(["FAILED", "SUCCESS", "SUCCESS"]);
  await expect.poll(() => form.stored()[0]?.files).toMatchObject([old, { name: "c.txt" }, { name: "b.txt" }]);

  const signals: AbortSignal[] = [];
  setUploadAdapter(form.root, { upload: (_file, { signal }) => new Promise(() => signals.push(signal)) });
  await form.grid.selection.selectRow("b");
  drop(form.control<FileUpload>("orders.files_b"), "d.txt");
  // Leaving the row must not abort the transfer, as its file can still be stored. Deleting the row
  // leaves no list to add it to, so only that aborts it.
  await form.grid.selection.deselectRows();
  expect(signals.map(({ aborted }) => aborted)).toEqual([false]);
  form.grid.deleteRow("b");
  expect(signals.map(({ aborted }) => aborted)).toEqual([true]);
});

test("each upload has its panel in one center; a panel goes on closing, or with the last file", async () => {
  const { control } = await mountForm(uploadSample);
  const [photos, report] = [control<FileUpload>("photos"), control<FileUpload>("report")];
  drop(photos, "a.exe");
  await userEvent.upload(report.input as HTMLElement, file("report.pdf"));
  const center = photos.notificationCenter;
  expect(center.getAllProgressPanels().map(({ dataset }) => dataset.parentId)).toEqual(["photos", "report"]);
  // The report's panel came last. Escape closes it and hands the focus back to the input where the
  // file was chosen.
  await userEvent.keyboard("{Escape}");
  expect(focusedElement()).toBe(report.input);
  // The refused file is the only one in this panel, so the panel goes with it. The other one is
  // closed already, and the center hides.
  inside(panelOf(photos), ".kzr-file-upload-file-remove-file-icon").click();
  await expect.poll(() => center.hidden).toBe(true);
});

test.each([{ place: "a modal dialog" }, { place: "the page" }])(
  "the panel of a form in $place takes the focus, and goes with the form",
  async ({ place }) => {
    const { root, control } = await mountForm(uploadSample);
    if (place !== "the page") {
      // A modal dialog makes the rest of the document inert. The panel could be neither clicked
      // nor focused there if it stood outside the dialog.
      const dialog = document.body.appendChild(document.createElement("dialog"));
      onTestFinished(() => dialog.remove());
      dialog.append(root);
      dialog.showModal();
    }
    const photos = control<FileUpload>("photos");
    await userEvent.upload(photos.input as HTMLElement, file("a.exe"));
    const panel = panelOf(photos);
    await userEvent.click(inside(panel, "[aria-expanded]"));
    expect(inside(panel, "[role=listitem]")).toBeVisible();
    expect(focusedElement()).toBe(inside(panel, "[aria-expanded]"));
    // The check follows without waiting, so the panel has to go in the same step in which the form
    // leaves the page.
    root.remove();
    expect(panel.isConnected).toBe(false);
  },
);

test("a transfer ends in its own entry of a repeating property, also when an earlier entry has gone", async () => {
  const { control, root, host } = await mountForm({
    ...uploadSample,
    schema: { type: "object", properties: { sets: { type: "array", qvFormat: { repeating: true } } } },
    data: { sets: [[stored("a.txt")], [], [stored("c.txt")]] },
    controls: [
      field("upload", "sets", "Sets", {
        repeating: true,
        fileUpload: { maxFileCount: 3, supportedFileTypes: "txt" },
      }),
    ],
  });
  const transfers: { signal: AbortSignal; end(): void }[] = [];
  setUploadAdapter(root, {
    upload: (_file, { signal }) => new Promise((end) => transfers.push({ signal, end })),
  });
  drop(control<FileUpload>("sets_1"), "b.txt");
  drop(control<FileUpload>("sets_0"), "gone.txt");
  // Removing entry 0 aborts the transfer of gone.txt and moves the other entries up by one. The
  // file dropped on entry 1 must now end in entry 0, and the list with c.txt must stay as it was.
  // `transfers` follows the order of the drops, hence false before true.
  await control<Repeater>("sets").removeEntry(0);
  for (const { end } of transfers) end();
  await expect.poll(() => host.getData().sets).toMatchObject([[{ name: "b.txt" }], [{ name: "c.txt" }]]);
  expect(transfers.map(({ signal }) => signal.aborted)).toEqual([false, true]);
});
