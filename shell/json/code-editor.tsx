import { styled } from "@mui/material";
import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { tokens } from "#shell/theme";
import { colorJsonLine } from "./json-colors.ts";
import { findJsonError } from "./json-error.ts";
import { changedLines } from "./line-changes.ts";
import { useVisibleRows } from "./visible-rows.ts";

const rowHeight = 20;
const gutter = 44;
const noteWidth = 280;

// A real textarea, so that selection and input methods work as usual. Its text is
// transparent; the highlighted text lies exactly below.
const Editor = styled("div")(({ theme }) => ({
  position: "relative",
  minHeight: "100%",
  width: "max-content",
  fontFamily: tokens.font.code,
  fontSize: tokens.type.code.size,
  lineHeight: `${rowHeight}px`,
  color: theme.vars.palette.ink,
  "& .line": {
    display: "flex",
    height: rowHeight,
    paddingRight: 12,
    whiteSpace: "pre",
    ...tokens.unmarkedEdge,
  },
  "& .line[data-changed=true]": {
    background: theme.vars.palette.carriedSoft,
    borderColor: theme.vars.palette.carried,
  },
  "& .number-of-line": {
    flex: "none",
    width: gutter - 3,
    paddingRight: 14,
    textAlign: "right",
    color: theme.vars.palette.faint,
    userSelect: "none",
  },
  // A note stays in view as long as its place behind the text is, so that it never covers that.
  "& .rest": { display: "flex", flex: 1, justifyContent: "flex-end" },
  "& .note": {
    position: "sticky",
    right: 12,
    paddingLeft: 24,
    maxWidth: noteWidth,
    overflow: "hidden",
    textOverflow: "ellipsis",
    fontFamily: tokens.font.text,
    color: theme.vars.palette.soft,
  },
  "& .fault": {
    position: "sticky",
    left: 0,
    bottom: 0,
    width: "fit-content",
    padding: `0 12px 0 ${gutter}px`,
    background: theme.vars.palette.surface,
    fontFamily: tokens.font.text,
    color: theme.vars.palette.failed,
  },
  // The line that is being typed stays above the message.
  ":has(> &)": { scrollPaddingBottom: rowHeight },
  "& .wrong": { textDecoration: `underline wavy ${theme.vars.palette.failed}`, textUnderlineOffset: 3 },
  "& textarea": {
    position: "absolute",
    inset: 0,
    width: "100%",
    height: "100%",
    padding: `0 12px 0 ${gutter}px`,
    border: 0,
    outline: "none",
    resize: "none",
    overflow: "hidden",
    whiteSpace: "pre",
    font: "inherit",
    color: "transparent",
    caretColor: theme.vars.palette.ink,
    background: "none",
    "&::selection": {
      color: "transparent",
      background: `color-mix(in srgb, ${tokens.color.here} 22%, transparent)`,
    },
  },
  "& .mark": { color: theme.vars.palette.faint },
  "& .string": { color: theme.vars.palette.done },
  "& .number": { color: theme.vars.palette.here },
  "& .boolean": { color: theme.vars.palette.script },
  "& .null": { color: theme.vars.palette.faint },
}));

interface CodeEditorProps {
  value: string;
  onChange(value: string): void;
  label: string;
  /** Turns on JSON highlighting and error messages. */
  isJson: boolean;
  /** The text before it was edited: lines that differ say what they were. */
  original?: string;
}

/** A code editor as tall as its text. Its container scrolls. */
export function CodeEditor({ value, onChange, label, isJson, original = value }: CodeEditorProps) {
  const id = useId();
  const block = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const lines = useMemo(() => value.split("\n"), [value]);
  const changes = useMemo(() => changedLines(original.split("\n"), lines), [original, lines]);
  const fault = useSyntaxError(value, isJson);
  const width = useMemo(() => lines.reduce((most, line) => Math.max(most, line.length), 0), [lines]);
  const { first, last } = useVisibleRows(block, rowHeight, lines.length);

  const typed = useRef(value);
  useLayoutEffect(() => {
    if (typed.current !== value && field.current === document.activeElement && field.current)
      placeCaret(field.current, typed.current);
    typed.current = value;
  }, [value]);

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (event.key !== "Enter" || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    const { selectionStart } = event.currentTarget;
    const before = value.slice(value.lastIndexOf("\n", selectionStart - 1) + 1, selectionStart);
    const indent = `${/^\s*/.exec(before)?.[0]}${/[[{]\s*$/.test(before) ? "  " : ""}`;
    // The deprecated execCommand is the only way to insert text into the browser's undo history.
    document.execCommand("insertText", false, `\n${indent}`);
  };

  return (
    <Editor
      ref={block}
      style={{
        minWidth: `max(100%, calc(${width}ch + ${gutter + 24 + (changes.size > 0 ? noteWidth : 0)}px))`,
      }}
    >
      <div style={{ paddingTop: first * rowHeight, paddingBottom: (lines.length - last) * rowHeight }}>
        {lines.slice(first, last).map((line, index) => {
          const number = first + index;
          const note = changes.get(number);
          const isInvalid = fault?.line === number;
          return (
            <div key={number} className="line" aria-hidden="true" data-changed={note !== undefined}>
              <span className="number-of-line">{number + 1}</span>
              <span>
                {isInvalid ? (
                  <FaultyLine text={line} fault={fault} />
                ) : isJson ? (
                  <JsonLine line={line} />
                ) : (
                  line
                )}
              </span>
              {note && (
                <span className="rest">
                  <span className="note">{note}</span>
                </span>
              )}
            </div>
          );
        })}
      </div>
      {fault && (
        <div id={`${id}fault`} className="fault">
          {lines.length > 1 && `Line ${fault.line + 1}: `}
          {fault.message}
        </div>
      )}
      <textarea
        ref={field}
        aria-label={label}
        aria-invalid={fault !== null}
        aria-describedby={fault ? `${id}fault` : undefined}
        value={value}
        spellCheck={false}
        autoCapitalize="off"
        autoComplete="off"
        onChange={(event) => {
          typed.current = event.target.value;
          onChange(event.target.value);
        }}
        onKeyDown={onKeyDown}
      />
    </Editor>
  );
}

const JsonLine = ({ line }: { line: string }) =>
  colorJsonLine(line).map(({ text, kind }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a line have no other identity
    <span key={index} className={kind}>
      {text}
    </span>
  ));

interface Fault {
  line: number;
  from: number;
  to: number;
  message: string;
}

const FaultyLine = ({ text, fault }: { text: string; fault: Fault }) => (
  <>
    <JsonLine line={text.slice(0, fault.from)} />
    <span className="wrong">{text.slice(fault.from, fault.to)}</span>
    <JsonLine line={text.slice(fault.to)} />
  </>
);

function locateError(text: string): Fault | null {
  const error = findJsonError(text);
  if (!error) return null;
  const lineStart = text.lastIndexOf("\n", error.start - 1) + 1;
  const line = text.slice(0, lineStart).split("\n").length - 1;
  return { line, from: error.start - lineStart, to: error.end - lineStart, message: error.message };
}

/** Errors are shown once typing pauses, since half-typed JSON is nearly always invalid. */
function useSyntaxError(text: string, isJson: boolean): Fault | null {
  const [settled, setSettled] = useState(text);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), 500);
    return () => clearTimeout(timer);
  }, [text]);
  return useMemo(
    () => (isJson && settled === text && text.trim() ? locateError(text) : null),
    [isJson, settled, text],
  );
}

/** A change from outside, such as an undo, leaves the caret at the end of the text; it belongs where the change is. */
function placeCaret(field: HTMLTextAreaElement, before: string): void {
  const { value } = field;
  let tail = 0;
  while (tail < Math.min(before.length, value.length) && before.at(-1 - tail) === value.at(-1 - tail)) tail++;
  field.setSelectionRange(value.length - tail, value.length - tail);
}
