import { IconButton, styled, Tooltip, Typography } from "@mui/material";
import { TrashIcon } from "@phosphor-icons/react";
import { create } from "zustand";
import { formatDateTimes } from "#base/date";
import {
  addComment,
  type Comment,
  deleteComment,
  readComments,
  type ServiceFamily,
} from "#perspectives/process/services";
import { appContext, useAppContext } from "#shell/context";
import { tokens } from "#shell/theme";
import { BusyButton, guardSession, LoadStatus, TextInput, useBusyKeys, useLoad } from "#shell/widgets";

const Item = styled("li")(({ theme }) => ({
  position: "relative",
  padding: "6px 0",
  borderBottom: `1px solid ${theme.vars.palette.line}`,
  "& .about": { ...theme.typography.caption, color: theme.vars.palette.soft },
  "& p": {
    margin: 0,
    overflowWrap: "anywhere",
    whiteSpace: "pre-wrap",
    textAlign: "left",
    unicodeBidi: "plaintext",
    userSelect: "text",
  },
  "& button": { position: "absolute", top: 4, right: 0, width: 20, height: 20, ...tokens.hiddenFromAfar },
  "&:hover button, & button:focus-visible": { opacity: 1 },
}));

/** The texts that aren't added yet, by person and instance. They outlive the tab in which they were typed. */
const useDrafts = create<Record<string, string>>(() => ({}));

let release: (() => void) | undefined;
useDrafts.subscribe((drafts) => {
  release?.();
  const isTyped = Object.values(drafts).some((message) => message.trim() !== "");
  release = isTyped ? guardSession("A comment that isn't added") : undefined;
});

const draftOf = (userId: string, instanceId: string): string => `${userId} ${instanceId}`;

/** The last comment that is being sent, by the drafts' keys. The next one waits for it, so that they keep their order. */
const sending = new Map<string, Promise<boolean>>();

/**
 * Adds the comment that is still being typed, if any, and leaves its field free for the next one. After a failure the text
 * is back in the field, and this answers false.
 */
export function addTypedComment(family: ServiceFamily, instanceId: string): Promise<boolean> {
  const draft = draftOf(appContext().userId, instanceId);
  const message = useDrafts.getState()[draft]?.trim();
  const earlier = sending.get(draft) ?? Promise.resolve(true);
  if (!message) return earlier;
  useDrafts.setState({ [draft]: "" });
  const added = earlier.then(async () => {
    const isAdded = await addComment(family, instanceId, message);
    if (!isAdded)
      useDrafts.setState((drafts) => ({ [draft]: [message, drafts[draft]].filter(Boolean).join(" ") }));
    if (sending.get(draft) === added) sending.delete(draft);
    return isAdded;
  });
  sending.set(draft, added);
  return added;
}

interface CommentListProps {
  family: ServiceFamily;
  instanceId: string;
  /** A new one loads the comments again. */
  version?: unknown;
}

/** The comments on an instance, and a field to add one. */
export function CommentList({ family, instanceId, version }: CommentListProps) {
  const load = useLoad(instanceId, (signal) => readComments(family, instanceId, signal), version);
  const { data: comments, reload } = load;
  const draft = useAppContext(({ userId }) => draftOf(userId, instanceId));
  const message = useDrafts((drafts) => drafts[draft] ?? "");
  const setMessage = (text: string) => useDrafts.setState({ [draft]: text });
  const busy = useBusyKeys();
  const add = async () => {
    if (await addTypedComment(family, instanceId)) reload();
  };
  const remove = async (id: string) => {
    await deleteComment(family, instanceId, id);
    // Also after a failure: the answer may have been lost.
    reload();
  };
  return (
    <>
      <form
        style={{ display: "flex", gap: 8 }}
        onSubmit={(event) => {
          event.preventDefault();
          busy.during("add", add);
        }}
      >
        <TextInput aria-label="New comment" placeholder="New comment" value={message} onChange={setMessage} />
        <BusyButton
          type="submit"
          busy={busy.has("add") && message.trim() === ""}
          disabled={message.trim() === ""}
        >
          Add
        </BusyButton>
      </form>
      <LoadStatus load={load} name="comments" skeleton />
      {comments && <Comments comments={comments} onDelete={remove} />}
    </>
  );
}

interface CommentsProps {
  comments: readonly Comment[];
  /** Offers to delete one's own comments. */
  onDelete?(id: string): void;
}

/** Comments, the newest first. */
export function Comments({ comments, onDelete }: CommentsProps) {
  if (comments.length === 0) return <Typography sx={{ color: "faint", mt: 3 }}>No comments</Typography>;
  return (
    <ul aria-label="Comments" style={{ listStyle: "none", margin: "8px 0 0", padding: 0 }}>
      {comments.toReversed().map((comment) => (
        <CommentItem key={comment.id} comment={comment} onDelete={onDelete} />
      ))}
    </ul>
  );
}

/** One comment. Only its author can delete it. */
function CommentItem({ comment, onDelete }: Pick<CommentsProps, "onDelete"> & { comment: Comment }) {
  const { id, author, time, message } = comment;
  const isOwn = useAppContext((appCtx) => appCtx.userId === author);
  return (
    <Item>
      <div className="about">
        {author}, {formatDateTimes(time, false)}
      </div>
      <p>{message}</p>
      {isOwn && onDelete && (
        <Tooltip title="Delete comment">
          <IconButton aria-label="Delete comment" onClick={() => onDelete(id)}>
            <TrashIcon size={14} />
          </IconButton>
        </Tooltip>
      )}
    </Item>
  );
}
