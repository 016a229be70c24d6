import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { contentMetadata } from "#sandbox/services/cms";
import { contentStorage } from "#sandbox/services/storage";
import { openSandbox } from "#sandbox/testing";
import { publications } from "./index.ts";

interface Artifact {
  name: string;
  _embedded: {
    "ac:get_artifact_content": {
      urlTemplate: string;
      contentLinks: Record<string, string>[];
      _embedded: { urlTemplate: string; "urn:quennel:page_links": Record<string, string>[] };
    };
  };
}

interface Published {
  id: string;
  status: string;
  total: number;
  _embedded: { "pa:get_publication_artifacts": Artifact[]; "p:get_publications": Published[] };
}

const PATH = "/publication/api/v1/publications";

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([contentMetadata, contentStorage, publications]);
});
afterAll(() => {
  vi.useRealTimers();
  return platform.close();
});

async function sampleUrl(name: string): Promise<string> {
  const path = `/cms/instances/file/cms_file?filter=name eq '${name}'`;
  const { body } = await platform.call<{
    _embedded: { collection: { _links: Record<string, { href: string }> }[] };
  }>("GET", path);
  return body._embedded.collection[0]?._links["urn:quennel:linkrel:download-media"]?.href ?? "";
}

async function publish(url: string, tag: object): Promise<Published> {
  const { status, body } = await platform.call<Published>("POST", PATH, {
    publicationVersion: "1.x",
    policy: { namespace: "orvessa.publishing.cantrix", name: "ComparableCantrixView", version: "1.x" },
    tags: [tag],
    featureSettings: [
      {
        feature: { namespace: "orvessa.publishing.sources", name: "LoadSources" },
        path: "/documents",
        value: [{ url }],
      },
    ],
  });
  expect(status, JSON.stringify(body)).toBe(201);
  return body;
}

async function read({ id }: Published, secondsLater: number): Promise<Published> {
  vi.setSystemTime(Date.now() + secondsLater * 1000);
  return (await platform.call<Published>("GET", `${PATH}/${id}?embed=page_links`)).body;
}

test("a publication is complete after a while, is found by its tag, and shows its pages", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const made = await publish(await sampleUrl("Accident report.pdf"), { objectId: "o-1" });
  expect(made.status).toBe("Pending");
  expect((await read(made, 1)).status).toBe("Active");
  const done = await read(made, 1);
  expect(done.status).toBe("Complete");

  const found = await platform.call<Published>("GET", `${PATH}?contains(tags,objectId=o-1)`);
  expect(found.body).toMatchObject({ total: 1, _embedded: { "p:get_publications": [{ id: made.id }] } });
  expect((await platform.call<Published>("GET", `${PATH}?contains(tags,objectId=o-2)`)).body.total).toBe(0);

  const thumbnails = done._embedded["pa:get_publication_artifacts"].find(({ name }) => name === "thumbnails");
  const links = thumbnails?._embedded["ac:get_artifact_content"]._embedded;
  const page = links?.["urn:quennel:page_links"][0]?.page ?? "";
  const image = await fetch(
    links?.urlTemplate.replace("{page}", page).replace("localhost", "127.0.0.1") ?? "",
  );
  expect(image.headers.get("content-type")).toBe("image/svg+xml");
  expect(await image.text()).toContain("Accident report");
  expect(await platform.call("DELETE", `${PATH}/${made.id}`)).toMatchObject({ status: 204 });
});

test("an export gives a file of the storage, and a source that is gone fails", async () => {
  const made = await publish(await sampleUrl("Settlement letter draft.docx"), { cantrixView: "pdfExport" });
  const [artifact] = (await read(made, 2))._embedded["pa:get_publication_artifacts"];
  const content = artifact?._embedded["ac:get_artifact_content"];
  expect(artifact?.name).toBe("pdf");
  const url = content?.urlTemplate.replace("{id}", content.contentLinks[0]?.id ?? "") ?? "";
  expect((await platform.call<string>("GET", new URL(url).pathname)).body).toMatch(/^%PDF/);

  const broken = await publish("http://css.localhost/v3/files/none/stream", {});
  expect((await read(broken, 2)).status).toBe("Failed");
});

test("markups are saved, read by source and page, and hidden once deleted", async () => {
  const query = async (text: string, variables: object) =>
    (
      await platform.call<{ data: Record<string, unknown>; errors?: unknown }>(
        "POST",
        "/markup/api/v1/graphql",
        { operationName: null, query: text, variables },
      )
    ).body;
  const save = (markups: object[]) =>
    query(
      "mutation ($markups: [JSON!]!) { saveMarkups(input: {markups: $markups}) { saved { id } errors { markup { id } error } } }",
      { markups },
    );
  const shape = { id: "m1", type: "rectangle", source: "s", page: 2, matrix: [1, 0, 5, 0, 1, 6] };
  const group = { id: "m2", type: "group", source: "s", page: 0, markups: [{ ...shape, id: "m3" }] };
  expect(await save([shape, group, { id: "m4" }])).toMatchObject({
    data: { saveMarkups: { saved: [{ id: "m1" }, { id: "m2" }], errors: [{ markup: { id: "m4" } }] } },
  });
  const all =
    "query ($source: String!) { markups(source: $source, includeDeleted: false) { id matrix ... on Group { markups { id } } } }";
  expect(await query(all, { source: "s" })).toEqual({
    data: {
      markups: [
        { id: "m1", matrix: shape.matrix },
        { id: "m2", matrix: null, markups: [{ id: "m3" }] },
      ],
    },
  });
  const paged = "query ($input: MarkupInput) { markupsFiltering(input: $input) { id } }";
  const input = { filter: { source: "s", pageRange: { first: 2, last: 2 } } };
  expect(await query(paged, { input })).toEqual({ data: { markupsFiltering: [{ id: "m1" }] } });
  await save([{ ...shape, deleted: true }]);
  expect(await query(all, { source: "s" })).toMatchObject({ data: { markups: [{ id: "m2" }] } });
  expect(await query("{ markups { id } }", {})).toHaveProperty("errors");
});
