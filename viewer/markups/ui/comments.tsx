import { ArrowBendUpLeftIcon, PencilSimpleIcon, TrashIcon } from "@phosphor-icons/react";
import { type RefObject, useEffect, useRef, useState } from "react";
import { useShallow } from "zustand/react/shallow";
import type { MessageId } from "#viewer/texts";
import { Button, IconButton, useIntl, useSelector, useShadowRoot, useViewerStore } from "#viewer/ui";
import { type TreeNode, threadsOf } from "../model/comments.ts";
import type { Markup } from "../model/markup.ts";
import {
  type CommentDraft,
  deleteMarkups,
  markups,
  selectMarkups,
  setCommentDraft,
} from "../state/markups.ts";
import { addTypedComment } from "../state/saving.ts";
import { selection } from "../state/selection.ts";
import { Byline } from "./labels.tsx";
import { Section } from "./pane-parts.tsx";

/** The comments on a markup with their replies. Like markups, they are stored by the next save. */
export function Comments({ markup }: { markup: Markup }) {
  const intl = useIntl();
  const comments = useSelector(
    useShallow((state) =>
      selectMarkups(state).filter(({ type, root }) => type === "comment" && root === markup.id),
    ),
  );
  const isStarted = useSelector((state) => selection.select(state).commentedId === markup.id);
  return (
    <Section title={intl.formatMessage("comments.title")}>
      <div ref={comments.length > 0 ? reveal : undefined}>
        <Threads threads={threadsOf(comments)} />
      </div>
      <CommentForm label="comments.comment" markup={markup} kind="reply" autoFocus={isStarted} />
    </Section>
  );
}

/** The properties above may fill a low window. */
const reveal = (threads: HTMLElement | null) => threads?.scrollIntoView({ block: "nearest" });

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
  const { intl, dispatch } = useViewerStore();
  const comment = useSelector((state) => markups.select(state).byId[id]);
  const kind = useSelector((state) => markups.select(state).commentDrafts[id]?.kind);
  const [wasAskedFor, setAskedFor] = useState(false);
  if (!comment) return null;
  function open(draft: CommentDraft) {
    setAskedFor(true);
    dispatch(setCommentDraft({ id, draft }));
  }
  const form = kind && (
    <CommentForm
      label={kind === "edit" ? "markups.apply" : "comments.reply"}
      markup={comment}
      kind={kind}
      canClose
      autoFocus={wasAskedFor}
    />
  );
  return (
    <>
      <Byline markup={comment} />
      {kind !== "edit" && <p>{comment.comment}</p>}
      {form ?? (
        <div className="qv-ny-markup-row">
          <IconButton
            icon={<ArrowBendUpLeftIcon />}
            tooltip={intl.formatMessage("comments.reply")}
            onClick={() => open({ kind: "reply", text: "" })}
          />
          <IconButton
            icon={<PencilSimpleIcon />}
            tooltip={intl.formatMessage("comments.edit")}
            onClick={() => open({ kind: "edit", text: comment.comment ?? "" })}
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
  /** What the comment answers, or the comment that it changes. */
  markup: Markup;
  kind: CommentDraft["kind"];
  canClose?: boolean;
  autoFocus?: boolean;
}

/** What is typed stays with the markup until it is added or saved, whatever is selected meanwhile. */
function CommentForm({ label, markup, kind, canClose, autoFocus }: CommentFormProps) {
  const store = useViewerStore();
  const form = useRef<HTMLDivElement>(null);
  const { intl, dispatch } = store;
  const { id } = markup;
  const text = useSelector((state) => markups.select(state).commentDrafts[id]?.text ?? "");
  useTypedText(form, !canClose);
  /** The next comment can be typed at once. Elsewhere in the pane, Backspace would delete the markup. */
  function finish(end: () => void) {
    const thread = form.current?.closest("fieldset");
    end();
    thread?.querySelector<HTMLElement>(":scope > .qv-ny-comment-form textarea")?.focus();
  }
  return (
    <div ref={form} className="qv-ny-comment-form">
      <textarea
        aria-label={intl.formatMessage(label)}
        ref={autoFocus ? focusAtEnd : undefined}
        rows={2}
        value={text}
        onChange={({ target }) => dispatch(setCommentDraft({ id, draft: { kind, text: target.value } }))}
      />
      <div className="qv-ny-markup-row qv-ny-markup-actions">
        <Button
          primary={false}
          disabled={!text.trim()}
          onClick={() => finish(() => addTypedComment(store, id))}
        >
          {intl.formatMessage(label)}
        </Button>
        {canClose && (
          <Button primary={false} onClick={() => finish(() => dispatch(setCommentDraft({ id })))}>
            {intl.formatMessage("markups.cancel")}
          </Button>
        )}
      </div>
    </div>
  );
}

/**
 * A text that is typed while the focus is elsewhere in the viewer goes into the form's field. Its letters would turn the
 * pages, and Backspace would delete the markup. The signs that zoom still do.
 */
function useTypedText(form: RefObject<HTMLElement | null>, isActive: boolean): void {
  const { shadowRoot } = useShadowRoot();
  useEffect(() => {
    const listeners = new AbortController();
    const onKeyDown = (event: Event) => {
      const { key, ctrlKey, metaKey, altKey, target } = event as KeyboardEvent;
      const isText = /^[^ +=-]$/u.test(key) && !ctrlKey && !metaKey && !altKey;
      const taken = "input, textarea, select, [contenteditable], .shadow-modal";
      if (!isActive || !isText || (target as Element).closest(taken)) return;
      event.stopPropagation();
      focusAtEnd(form.current?.querySelector("textarea") ?? null);
    };
    shadowRoot?.addEventListener("keydown", onKeyDown, { capture: true, signal: listeners.signal });
    return () => listeners.abort();
  }, [shadowRoot, form, isActive]);
}

/** A browser would put the caret before the text. */
function focusAtEnd(field: HTMLTextAreaElement | null): void {
  field?.focus();
  field?.setSelectionRange(field.value.length, field.value.length);
}
