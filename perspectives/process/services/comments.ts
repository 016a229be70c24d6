import { readRecord, readText } from "#base/json";
import { mapResult } from "#base/result";
import { expectRows, readAll } from "#content/workflow";
import { createOnce, expectConfirmation, loadList, removeOnce, serviceRequest } from "#shell/net";
import { instancePath, type ServiceFamily } from "./family.ts";

/** A comment on an instance. */
export interface Comment {
  id: string;
  message: string;
  time: string;
  author: string;
}

export function readComment(value: unknown): Comment | null {
  const comment = readRecord(value);
  const id = readText(comment.id);
  if (id === "") return null;
  return {
    id,
    message: readText(comment.message),
    time: readText(comment.time),
    author: readText(comment.author),
  };
}

const pathOf = (family: ServiceFamily, instanceId: string): string =>
  `${instancePath(family, instanceId)}/comments`;

const listPathOf = (family: ServiceFamily, instanceId: string): string =>
  `${pathOf(family, instanceId)}?offset=0&count=1000`;

export const readComments = (family: ServiceFamily, instanceId: string, signal?: AbortSignal) =>
  readAll(listPathOf(family, instanceId), "comments", readComment, { isAction: true, signal });

export async function addComment(
  family: ServiceFamily,
  instanceId: string,
  message: string,
): Promise<boolean> {
  const data = { message, includeUserIds: false, type: "comment" };
  const answer = await createOnce({
    request: serviceRequest("post", pathOf(family, instanceId), { data, isAction: true }),
    expected: expectConfirmation,
    lookup: {
      load: loadList(listPathOf(family, instanceId), expectRows("comments")),
      madeAt: "time",
      madeBy: "author",
      sent: { message },
      read: (row) => row.message === message || null,
    },
  });
  return answer.ok;
}

export async function deleteComment(family: ServiceFamily, instanceId: string, id: string): Promise<boolean> {
  const path = `${pathOf(family, instanceId)}/${encodeURIComponent(id)}`;
  const { ok } = await removeOnce({
    request: serviceRequest("delete", path, { isAction: true }),
    isGone: async () =>
      mapResult(await readComments(family, instanceId), (stored) =>
        stored.every((comment) => comment.id !== id),
      ),
  });
  return ok;
}
