/*
 * Runs the storage service in a sandbox and checks it over HTTP, looking into the folder "blobs"
 * where the answers can't show what was left on disk. The tests cover forms that break off,
 * downloads in whole and in ranges, and uploads in parts. They share one platform, so those that
 * look for leftovers compare the folder with its state before the upload instead of expecting it
 * to be empty.
 */
import { readdir } from "node:fs/promises";
import { request } from "node:http";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openSandbox } from "#sandbox/testing";
import { contentStorage } from "./index.ts";

interface Stored {
  id: string;
  uploadState: string;
  entries: { id: string; _links: { download: { href: string } } }[];
}

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([contentStorage]);
});
afterAll(() => platform.close());

/**
 * Has no closing boundary, so a form built from it is cut off unless something ends it.
 */
const part = (field: string) =>
  `--b\r\nContent-Disposition: form-data; name="${field}"; filename="a.txt"\r\n\r\ncontent`;

// None of these bodies has the final "--b--". The first stops after 30 characters, within
// "Content-Disposition: form". In the cases with a complete "file" part before the break, storing
// has already begun and must be undone.
test.each([
  ["in the headers", part("file").slice(0, 30)],
  ["in the file", part("file")],
  ["in another field", part("other")],
  ["in a second file", `${part("file")}\r\n${part("file")}`],
  ["in a field after the file", `${part("file")}\r\n${part("other")}`],
  ["after a boundary", `${part("file")}\r\n--b`],
])("a form that ends %s is refused and leaves no file", async (_where, body) => {
  const blobs = () => readdir(join(platform.folder, "blobs"));
  const before = await blobs();
  const headers = { "content-type": "multipart/form-data; boundary=b" };
  const answer = await platform.call("POST", "/v3/files/fromStream", body, { headers });
  expect(answer).toMatchObject({ status: 400, body: { errorCode: "MALFORMED_MULTIPART" } });
  expect(await blobs()).toEqual(before);
});

test("a file comes back whole and in ranges, under its name, from both generations", async () => {
  // Each pair holds the path to upload to and a function that gives the path to download from.
  for (const [path, back] of [
    ["/v3/files/fromStream", (id: string) => `/v3/files/${id}/stream`],
    [
      "/v2/tenant/nordwind-dev/content?avs-scan=false",
      (id: string) => `/v2/content/${id}/download?avs-scan=false`,
    ],
  ] as const) {
    const { status, body } = await platform.call<Stored>(
      "POST",
      path,
      form("0123456789", 'Übersicht "x".txt'),
    );
    expect(status).toBe(201);
    const [{ id, _links }] = body.entries as [Stored["entries"][0]];
    // The query is cut off because the link in the answer carries none.
    expect(_links.download.href).toContain(back(id).split("?")[0]);

    const whole = await platform.call("GET", back(id));
    expect(whole).toMatchObject({ status: 200, body: "0123456789" });
    // In the plain file name the umlaut and both quotes are each replaced by an underscore. The
    // parameter after it, filename*, is the one that can carry other characters.
    expect(whole.headers.get("content-disposition")).toMatch(
      /^attachment;filename="_bersicht _x_\.txt";filename\*=/,
    );
    // The file has 10 bytes, so its last position is 9. "bytes=-2" means the last two bytes, from
    // 10 - 2 = 8, and the end of "bytes=8-99" is cut to 9.
    for (const [range, part, place] of [
      ["bytes=2-4", "234", "bytes 2-4/10"],
      ["bytes=7-", "789", "bytes 7-9/10"],
      ["bytes=-2", "89", "bytes 8-9/10"],
      ["bytes=8-99", "89", "bytes 8-9/10"],
    ]) {
      const answer = await platform.call("GET", back(id), undefined, { headers: { range: range as string } });
      expect(answer).toMatchObject({ status: 206, body: part });
      expect(answer.headers.get("content-range")).toBe(place);
    }
    // Position 10 is one past the last byte, so start 10 exceeds end 9 and the range can't be
    // satisfied.
    const beyond = await platform.call("GET", back(id), undefined, { headers: { range: "bytes=10-" } });
    expect(beyond.status).toBe(416);
    const head = await platform.call("HEAD", back(id));
    expect(head.headers.get("content-length")).toBe("10");
  }
});

test("parts join in their order, whatever order they come in", async () => {
  // Each part has its own content, so a part written to the wrong place would show in the joined
  // file.
  const parts = [Buffer.alloc(70_000, "a"), Buffer.alloc(70_000, "b"), Buffer.from("end")];
  const created = await platform.call<Stored>("POST", "/v3/files", {
    originalFileName: "large.bin",
    mimeType: "application/x-large",
    numberOfParts: 3,
    partSizeInBytes: 70_000,
    lastPartSizeInBytes: 3,
  });
  const file = `/v3/files/${created.body.id}`;
  const send = (number: number, content = parts[number] as Buffer) =>
    platform.call<Stored>("PUT", `${file}/parts/${number}/content`, form(content));

  expect(await send(2)).toMatchObject({ status: 201, body: { uploadState: "complete" } });
  // One byte short, which is noticed only once the content has ended.
  expect(await send(0, Buffer.alloc(69_999))).toMatchObject({
    status: 400,
    body: { errorCode: "WRONG_PART_SIZE" },
  });
  // Too long, which is noticed while the content is still arriving.
  expect(await send(0, Buffer.alloc(900_000))).toMatchObject({
    status: 400,
    body: { errorCode: "WRONG_PART_SIZE" },
  });
  // Three parts are numbered 0 to 2, so there is no part 3.
  expect(await send(3, Buffer.alloc(3))).toMatchObject({ status: 400 });
  // The refused attempts count for nothing: only part 2 has arrived so far.
  expect(await platform.call("GET", file)).toMatchObject({ body: { uploadState: "incomplete" } });
  expect(await platform.call("GET", `${file}/stream`)).toMatchObject({ status: 409 });

  // Both parts finish at about the same time, and neither may erase the other's mark in the
  // record. Part 0 can be sent again after its refusals.
  await Promise.all([send(1), send(0)]);
  expect(await platform.call("GET", file)).toMatchObject({ body: { uploadState: "complete" } });
  const { body, headers } = await platform.call<string>("GET", `${file}/stream`);
  // Compared as a boolean, so a failure doesn't print two texts of 140,003 characters.
  expect(body === parts.join("")).toBe(true);
  expect(headers.get("content-type")).toBe("application/x-large");
});

test("an upload that breaks off leaves nothing", async () => {
  const folder = join(platform.folder, "blobs");
  const before = await readdir(folder);
  // This request bypasses `platform.call`, so it needs a token of its own.
  const token = platform.tokens.sign({ sub: "m.keller", token_use: "access" }, 60);
  await new Promise((done) => {
    const upload = request(`${platform.address}/v3/files/fromStream`, {
      method: "POST",
      headers: { authorization: `Bearer ${token}`, "content-type": "multipart/form-data; boundary=x" },
    });
    // Destroying the request with an error emits "error", which is what resolves the promise.
    upload.on("error", done);
    upload.write(
      `--x\r\nContent-Disposition: form-data; name="file"; filename="a"\r\n\r\n${"a".repeat(200_000)}`,
    );
    // The delay lets the server begin to store the file before the connection breaks.
    setTimeout(() => upload.destroy(new Error("left")), 100);
  });
  // The client gets no answer to wait for, so the folder is polled until the server has cleaned
  // up.
  await expect.poll(() => readdir(folder)).toEqual(before);
});

// The first form fails when the parser is created, the second is parsed to its end and turns out
// to have no field "file".
test.each([
  ["without a boundary", "no form", { "content-type": "multipart/form-data" }, "MALFORMED_MULTIPART"],
  ["without a file", new FormData(), {}, "MALFORMED_MULTIPART"],
])("refuses a form %s", async (_, body, headers, errorCode) => {
  const answer = await platform.call("POST", "/v3/files/fromStream", body, { headers });
  expect(answer).toMatchObject({ status: 400, body: { errorCode } });
});

function form(content: string | Buffer, name?: string): FormData {
  const data = new FormData();
  data.append("file", new Blob([content as BlobPart]), name);
  return data;
}
