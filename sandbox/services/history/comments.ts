/*
 * Adds and removes the comments that are kept inside the history record of an instance. Both ways
 * go through change, which builds a new list and puts back a copy of the record.
 */
import { randomUUID } from "node:crypto";
import type { Caller, Store } from "#sandbox/kernel";
import { type Comment, type HistoricInstance, historyIn } from "./records.ts";

export function addComment(store: Store, instanceId: string, { userId }: Caller, message: string): Comment {
  const comment = { id: randomUUID(), message, time: new Date().toISOString(), author: userId };
  change(store, instanceId, (comments) => [...comments, comment]);
  return comment;
}

export const removeComment = (store: Store, instanceId: string, commentId: string): void =>
  change(store, instanceId, (comments) => comments.filter(({ id }) => id !== commentId));

function change(store: Store, id: string, to: (comments: Comment[]) => Comment[]): void {
  const { instances } = historyIn(store);
  const instance: HistoricInstance | undefined = instances.get(id);
  // Without a record for the id, nothing is stored and the function isn't called.
  if (instance) instances.put(id, { ...instance, comments: to(instance.comments) });
}
