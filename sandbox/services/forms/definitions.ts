/** Forms and their versions. A draft version changes in place; a change of a published one adds a version. */
import { randomUUID } from "node:crypto";
import { type Answer, bodyFields, type Call, HttpError, malformed, type Route } from "#sandbox/kernel";
import { readFormBody } from "./form-body.ts";
import type { FormRecords, FormVersion } from "./records.ts";
import { answerPage, fitsFilter, inLocales, requireUnmodified, root, timeAfter } from "./requests.ts";

const all = `${root}/definitions`;

export function definitionRoutes(recordsOf: (call: Call) => FormRecords): Route[] {
  /** Newest first. */
  const versionsOf = (call: Call, id?: string) =>
    [...recordsOf(call).versions.values()]
      .filter((version) => id === undefined || version.id === id)
      .sort((a, b) => b.number - a.number);

  /** The newest version that the query admits. */
  const find = (call: Call): FormVersion => {
    const { query } = call;
    const versionId = query.get("versionId");
    // The parameter has the form of the labels in an answer: "latest,PUBLISHED" asks for
    // PUBLISHED. A single label sets no condition on the status.
    const status = query.get("systemVersionLabels")?.split(",")[1];
    // versionsOf sorts by falling number, so the first hit is the newest version that fits, which
    // may be older than the form's latest one.
    const found = versionsOf(call, call.params.id).find(
      (version) =>
        (!versionId || version.versionId === versionId) &&
        (!status || version.status === status) &&
        fitsFilter(version, query),
    );
    if (found) return found;
    throw new HttpError(404, "The form definition was not found");
  };

  // Checks everything before the first write, so a refused change leaves the records as they were.
  const save = (call: Call, status: number, version: FormVersion): Answer => {
    const { id, namespace, name, aclId } = version;
    const { versions, acls } = recordsOf(call);
    if (aclId && !acls.get(aclId)) throw malformed(`There is no ACL ${aclId}`);
    if (
      versionsOf(call).some(
        (other) => other.id !== id && other.namespace === namespace && other.name === name,
      )
    )
      throw new HttpError(409, `The namespace ${namespace} already has a form ${name}`);
    // Namespace and name belong to the form as a whole, so a rename reaches its older versions
    // too. The changed version has to be put last: for a draft this loop writes back its old
    // content under the same versionId.
    for (const other of versionsOf(call, id)) versions.put(other.versionId, { ...other, namespace, name });
    versions.put(version.versionId, version);
    return { status, body: view(version, call.query, true) };
  };

  return [
    {
      method: "GET",
      path: all,
      answer(call) {
        const fitting = versionsOf(call).filter((version) => fitsFilter(version, call.query));
        // Keeps one version per form. A Map keeps the last entry for a key, so the list is turned
        // to oldest first: of versions 1, 2, 3 the third remains. Filtering comes earlier, so it
        // is the newest fitting version.
        const newest = [...new Map(fitting.toReversed().map((version) => [version.id, version])).values()];
        newest.sort((a, b) => `${a.namespace} ${a.name}`.localeCompare(`${b.namespace} ${b.name}`, "en"));
        return answerPage(call, "definitions", newest, (version) => view(version, call.query));
      },
    },
    {
      method: "POST",
      path: all,
      async answer(call) {
        const form = readFormBody(await bodyFields(call));
        const stamp = newVersion(call, 1, new Date().toISOString());
        return save(call, 201, { ...form, ...stamp, id: randomUUID(), owner: call.caller.email });
      },
    },
    {
      method: "GET",
      path: `${all}/:id`,
      answer: (call) => ({
        status: 200,
        body: view(find(call), call.query, call.query.get("withContents") === "all"),
      }),
    },
    {
      method: "GET",
      path: `${all}/:id/versions`,
      // find answers 404 if no version of the form fits the query; the list itself then holds all
      // of them.
      answer: (call) =>
        answerPage(call, "versions", versionsOf(call, find(call).id), (version) => view(version, call.query)),
    },
    {
      method: "PATCH",
      path: `${all}/:id`,
      async answer(call) {
        const body = await bodyFields(call);
        const newest = find(call);
        // Only a body with nothing but the status counts as publishing; with further fields it is
        // an ordinary change.
        const publishes = body.status === "PUBLISHED" && Object.keys(body).length === 1;
        // Publishing may omit the if-unmodified-since header, but if it is sent it is checked.
        // Other changes always go through the check.
        if (!publishes || call.headers["if-unmodified-since"])
          requireUnmodified(call, newest.updateTime, "form");
        const change = { updatedBy: call.caller.email, updateTime: timeAfter(newest.updateTime) };
        const isPublished = newest.status === "PUBLISHED";
        // Publishing a published version again changes nothing, not even its updateTime.
        if (publishes)
          return save(call, 200, isPublished ? newest : { ...newest, ...change, status: "PUBLISHED" });
        // A change to published version 2 is stored as version 3 with a new versionId, and version
        // 2 stays. A draft keeps its versionId and number, so save overwrites it.
        const stamp = isPublished ? newVersion(call, newest.number + 1, change.updateTime) : change;
        // Later spreads win: the body replaces the old fields, and the stamp comes last so that
        // the body can't set it.
        return save(call, 200, { ...newest, ...readFormBody(body), ...stamp });
      },
    },
    {
      method: "DELETE",
      path: `${all}/:id`,
      answer(call) {
        const { versionId, status } = find(call);
        if (status === "PUBLISHED" && call.query.get("force") !== "true")
          throw new HttpError(409, "A published version can only be deleted with force");
        // Removes this one version. The form lives on as long as another version is left, and the
        // next lower number becomes its newest.
        recordsOf(call).versions.delete(versionId);
        return { status: 204 };
      },
    },
  ];
}

const newVersion = ({ caller: { email } }: Call, number: number, time: string) => ({
  versionId: randomUUID(),
  number,
  createdBy: email,
  createTime: time,
  updatedBy: email,
  updateTime: time,
});

/** The service tells a version's status only as its second system label. */
function view(
  { number: _, status, content, ...version }: FormVersion,
  query: URLSearchParams,
  withContent = false,
) {
  // The number is dropped and the status moves into the labels. The content is added only on
  // request; its localizations are narrowed to the query's locales separately from those of the
  // version.
  return {
    ...version,
    systemVersionLabels: ["latest", status],
    localizations: inLocales(version.localizations, query),
    ...(withContent && { content: { ...content, localizations: inLocales(content.localizations, query) } }),
  };
}
