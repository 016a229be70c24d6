import { styled } from "@mui/material";
import { useEffect, useRef, useState } from "react";
import { tokens } from "#shell/theme";
import { type JsonLine, jsonLines } from "./json-lines.ts";

const Text = styled("pre")(({ theme }) => ({
  margin: 0,
  fontFamily: tokens.font.code,
  fontSize: tokens.type.code.size,
  lineHeight: `${tokens.type.code.line}px`,
  whiteSpace: "pre-wrap",
  overflowWrap: "anywhere",
  userSelect: "text",
  color: theme.vars.palette.faint,
  "& .key": { color: theme.vars.palette.ink },
  "& .string": { color: theme.vars.palette.done },
  "& .other": { color: theme.vars.palette.here },
  "& .boolean": { color: theme.vars.palette.script },
}));

const linesAtOnce = 2000;

/** A value as plain indented JSON. Long texts grow as their end comes into view. */
export function JsonText({ value }: { value: unknown }) {
  const end = useRef<HTMLSpanElement>(null);
  const [source, setSource] = useState(() => ({ value, lines: firstLines(value, linesAtOnce) }));
  if (source.value !== value) setSource({ value, lines: firstLines(value, linesAtOnce) });
  const { lines } = source;
  const complete = lines.length % linesAtOnce !== 0;

  useEffect(() => {
    if (!end.current || complete) return;
    const observer = new IntersectionObserver(([entry]) => {
      if (entry?.isIntersecting) setSource({ value, lines: firstLines(value, lines.length + linesAtOnce) });
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [value, lines, complete]);

  return (
    <Text>
      {lines.map(({ depth, key, text, kind, after }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines have no other identity and never move
        <span key={index}>
          {"  ".repeat(depth)}
          {key !== null && (
            <>
              <span className="key">{JSON.stringify(key)}</span>
              {": "}
            </>
          )}
          <span className={kind}>{text}</span>
          {after}
          {"\n"}
        </span>
      ))}
      <span ref={end} />
    </Text>
  );
}

function firstLines(value: unknown, count: number): JsonLine[] {
  const lines: JsonLine[] = [];
  for (const line of jsonLines(value)) if (lines.push(line) === count) break;
  return lines;
}
