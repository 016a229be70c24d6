import { readRecord, readText } from "#base/json";
import { createOnce, expectConfirmation, findInList, request, serviceRequest } from "#shell/net";
import { expectRows, readAll } from "./list-answer.ts";

/** A comment on an instance. */
export interface Comment {
  id: string;
  message: string;
  time: string;
  author: string;
}

function readComment(value: unknown): Comment | null {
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

const pathOf = (instanceId: string): string =>
  `/workflow/v1/process-instances/${encodeURIComponent(instanceId)}/comments`;

const listPathOf = (instanceId: string): string => `${pathOf(instanceId)}?offset=0&count=1000`;

export const readComments = (instanceId: string, signal?: AbortSignal) =>
  readAll(listPathOf(instanceId), "comments", readComment, { isAction: true, signal });

export async function addComment(instanceId: string, message: string): Promise<boolean> {
  const data = { message, includeUserIds: false, type: "comment" };
  const answer = await createOnce({
    request: serviceRequest("post", pathOf(instanceId), { data, isAction: true }),
    expected: expectConfirmation,
    find: findInList(
      listPathOf(instanceId),
      expectRows("comments"),
      (row, isRecent) => (row.message === message && isRecent(row.time)) || null,
    ),
  });
  return answer.ok;
}

export async function deleteComment(instanceId: string, id: string): Promise<boolean> {
  const path = `${pathOf(instanceId)}/${encodeURIComponent(id)}`;
  return (await request(serviceRequest("delete", path, { isAction: true }), expectConfirmation)).ok;
}
