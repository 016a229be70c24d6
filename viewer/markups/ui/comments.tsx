import { ArrowBendUpLeftIcon, PencilSimpleIcon, TrashIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { useShallow } from "zustand/react/shallow";
import type { MessageId } from "#viewer/texts";
import { Button, IconButton, useIntl, useSelector, useViewerStore } from "#viewer/ui";
import { type TreeNode, threadsOf } from "../model/comments.ts";
import type { Markup } from "../model/markup.ts";
import { addMarkups, deleteMarkups, markups, selectMarkups, updateMarkups } from "../state/markups.ts";
import { newComment } from "../state/new-markup.ts";
import { Byline } from "./labels.tsx";
import { Section } from "./pane-parts.tsx";

/** The comments on a markup with their replies. Like markups, they are stored by the next save. */
export function Comments({ markup }: { markup: Markup }) {
  const { intl, dispatch, getState } = useViewerStore();
  const comments = useSelector(
    useShallow((state) =>
      selectMarkups(state).filter(({ type, root }) => type === "comment" && root === markup.id),
    ),
  );
  return (
    <Section title={intl.formatMessage("comments.title")}>
      <Threads threads={threadsOf(comments)} />
      <CommentForm
        label="comments.comment"
        onSubmit={(text) => dispatch(addMarkups({ markups: [newComment(getState(), markup, text)] }))}
      />
    </Section>
  );
}

function Threads({ threads }: { threads: TreeNode<Markup, "replies">[] }) {
  if (threads.length === 0) return null;
  return (
    <ul className="qv-ny-comments">
      {threads.map(({ id, replies }) => (
        <li key={id}>
          <CommentView id={id} />
          <Threads threads={replies} />
        </li>
      ))}
    </ul>
  );
}

function CommentView({ id }: { id: string }) {
  const { intl, dispatch, getState } = useViewerStore();
  const comment = useSelector((state) => markups.select(state).byId[id]);
  const [form, setForm] = useState<"reply" | "edit">();
  if (!comment) return null;
  const close = () => setForm(undefined);
  return (
    <>
      <Byline markup={comment} />
      {form === "edit" ? (
        <CommentForm
          label="markups.apply"
          initial={comment.comment}
          onClose={close}
          onSubmit={(text) => dispatch(updateMarkups([{ ...comment, comment: text }]))}
        />
      ) : (
        <p>{comment.comment}</p>
      )}
      {form === "reply" && (
        <CommentForm
          label="comments.reply"
          onClose={close}
          onSubmit={(text) => dispatch(addMarkups({ markups: [newComment(getState(), comment, text)] }))}
        />
      )}
      {!form && (
        <div className="qv-ny-markup-row">
          <IconButton
            icon={<ArrowBendUpLeftIcon />}
            tooltip={intl.formatMessage("comments.reply")}
            onClick={() => setForm("reply")}
          />
          <IconButton
            icon={<PencilSimpleIcon />}
            tooltip={intl.formatMessage("comments.edit")}
            onClick={() => setForm("edit")}
          />
          <IconButton
            icon={<TrashIcon />}
            tooltip={intl.formatMessage("comments.delete")}
            onClick={() => dispatch(deleteMarkups({ markups: [comment] }))}
          />
        </div>
      )}
    </>
  );
}

interface CommentFormProps {
  /** Of the field and of its button. */
  label: MessageId;
  initial?: string;
  onSubmit(text: string): void;
  /** Given for a form that the user has opened. */
  onClose?(): void;
}

function CommentForm({ label, initial = "", onSubmit, onClose }: CommentFormProps) {
  const intl = useIntl();
  const [text, setText] = useState(initial);
  function submit() {
    onSubmit(text.trim());
    setText("");
    onClose?.();
  }
  return (
    <div className="qv-ny-comment-form">
      <textarea
        aria-label={intl.formatMessage(label)}
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
        autoFocus={Boolean(onClose)}
        rows={2}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <div className="qv-ny-markup-row qv-ny-markup-actions">
        <Button primary={false} disabled={!text.trim()} onClick={submit}>
          {intl.formatMessage(label)}
        </Button>
        {onClose && (
          <Button primary={false} onClick={onClose}>
            {intl.formatMessage("markups.cancel")}
          </Button>
        )}
      </div>
    </div>
  );
}
