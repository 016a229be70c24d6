/*
 * Lists, adds and removes the comments on an instance. Every handler resolves the instance for the
 * caller through findInstance before it touches the history, so an instance the caller can't find
 * has no comments to read or change.
 */
import type { Call, Route } from "#sandbox/kernel";
import { addComment, historyIn, removeComment } from "#sandbox/services/history";
import { answerList } from "#sandbox/services/lists";
import { findInstance, instancesPath, type RouteContext } from "../instance-queries.ts";
import { bodyFields, missing, requireText } from "../reading.ts";

/** Comments on an instance, which are stored in its history. */
export function commentRoutes(context: RouteContext): Route[] {
  const { store, family } = context;
  const path = `${instancesPath(family)}/:id/comments`;
  const commentsOf = ({ caller, params }: Call) => {
    const { instance } = findInstance(context, caller, params.id);
    // An instance without a history record gives an empty list, not an error.
    return historyIn(store).instances.get(instance.id)?.comments ?? [];
  };
  return [
    { method: "GET", path, answer: (call) => answerList(call, commentsOf(call), { key: "comments" }) },
    {
      method: "POST",
      path,
      async answer(call) {
        // The message is checked first, so a body without one is refused before the instance is
        // looked up.
        const message = requireText(await bodyFields(call), "message");
        const { instance } = findInstance(context, call.caller, call.params.id);
        return { status: 201, body: addComment(store, instance.id, call.caller, message) };
      },
    },
    {
      method: "DELETE",
      path: `${path}/:comment`,
      answer(call) {
        const { id = "", comment = "" } = call.params;
        // The comment must be among those of the instance in the path. The id of a comment on
        // another instance is answered as missing, and nothing is removed.
        if (!commentsOf(call).some((known) => known.id === comment)) throw missing("comment", comment);
        removeComment(store, id, comment);
        return { status: 204 };
      },
    },
  ];
}
