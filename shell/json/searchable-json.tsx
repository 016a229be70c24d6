/*
 * Adds a search bar to a JSON viewer. The typed text starts a search that runs in slices between
 * timers and hands over a growing list of paths. The chosen index picks one of them, and the
 * viewer receives it as `found`, opens the way to it and scrolls there. Keys are caught on the
 * surrounding block, so the shortcut works while the focus is inside it.
 */
import { IconButton, InputBase, styled, Tooltip } from "@mui/material";
import { CaretDownIcon, CaretUpIcon, MagnifyingGlassIcon, XIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { keysOf } from "#base/keys";
import { tokens } from "#shell/theme";
import { findNodes } from "./find-nodes.ts";
import { JsonViewer } from "./json-viewer.tsx";
import type { Path } from "./outline.ts";

const Bar = styled("div")(({ theme }) => ({
  position: "sticky",
  top: 0,
  zIndex: 1,
  float: "right",
  display: "flex",
  alignItems: "center",
  borderRadius: tokens.radius.panel,
  background: theme.vars.palette.raised,
  "&[data-open=true]": { paddingLeft: 10, boxShadow: tokens.shadow.row },
  "& .MuiInputBase-root": { width: 150 },
  "& .count": { padding: "0 6px", color: theme.vars.palette.soft, whiteSpace: "nowrap" },
}));

/** The search stops at this many matches. */
const maxMatches = 1000;

/** A JSON value with a search of its own: the window's search finds only what is drawn. */
export function SearchableJson({ value }: { value: object }) {
  // Null means that the bar is closed; an empty string is an open bar with nothing to search for.
  const [text, setText] = useState<string | null>(null);
  const { matches, isComplete } = useMatches(value, text ?? "");
  // The index is kept with the text it was chosen for. Once the text differs it counts as 0, so a
  // new search starts at its first match without a reset.
  const [current, setCurrent] = useState({ text, index: 0 });
  const index = current.text === text ? current.index : 0;
  const isOpen = text !== null;
  const block = useRef<HTMLDivElement>(null);
  // The input that has the focus is about to vanish. Moving the focus to the tree keeps the
  // shortcut working, as key events must come from inside the block.
  const close = () => {
    setText(null);
    block.current?.querySelector<HTMLElement>("[role=tree]")?.focus();
  };

  // Adding the length keeps the remainder from going negative: from index 0 of 5, a step of -1
  // gives 4. With no matches the remainder would be NaN, hence the check.
  const go = (step: number) =>
    matches.length > 0 && setCurrent({ text, index: (index + step + matches.length) % matches.length });
  const onKeyDown = (event: KeyboardEvent) => {
    // Keeps the text if the bar is already open. Escape is taken only while it is open and
    // otherwise passes on to outer handlers.
    if (keysOf(event) === "mod+F") setText(text ?? "");
    else if (isOpen && event.key === "Escape") close();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only adds a shortcut to what it holds
    <div ref={block} onKeyDown={onKeyDown}>
      <Bar data-open={isOpen} role="search">
        {isOpen && (
          <>
            <InputBase
              autoFocus
              placeholder="Find in the response"
              value={text}
              onChange={({ target }) => setText(target.value)}
              onKeyDown={(event) => {
                if (event.key !== "Enter") return;
                event.preventDefault();
                go(event.shiftKey ? -1 : 1);
              }}
              inputProps={{ "aria-label": "Find in the response" }}
            />
            {text && (
              <span className="count" role="status">
                {matches.length === 0
                  ? isComplete
                    ? "Not found"
                    : "…"
                  : `${index + 1} of ${matches.length}`}
                {matches.length === maxMatches && "+"}
              </span>
            )}
            <IconButton aria-label="Previous match" onClick={() => go(-1)}>
              <CaretUpIcon />
            </IconButton>
            <IconButton aria-label="Next match" onClick={() => go(1)}>
              <CaretDownIcon />
            </IconButton>
          </>
        )}
        <Tooltip title={isOpen ? "Close" : "Find in the response"}>
          <IconButton
            aria-label={isOpen ? "Close the search" : "Find in the response"}
            onClick={() => (isOpen ? close() : setText(""))}
          >
            {isOpen ? <XIcon /> : <MagnifyingGlassIcon />}
          </IconButton>
        </Tooltip>
      </Bar>
      <JsonViewer jsonValue={value} found={matches[index]} />
    </div>
  );
}

interface Matches {
  matches: readonly Path[];
  /**
   * While this is false, an empty list means "none so far", and the bar shows "…" instead of "Not
   * found".
   */
  isComplete: boolean;
}

/**
 * One shared object, so setting it again when nothing was found before causes no further render.
 */
const none: Matches = { matches: [], isComplete: true };

/** The matches in a value of any size, which come in as the search goes on. */
function useMatches(value: object, text: string): Matches {
  const [found, setFound] = useState(none);
  useEffect(() => {
    setFound(none);
    if (!text) return;
    const nodes = findNodes(value, text);
    const matches: Path[] = [];
    let timer: ReturnType<typeof setTimeout>;
    const search = () => {
      for (;;) {
        // A result without a path is a pause: what was found so far is shown, and the search goes
        // on in a new task so that the page can respond in between.
        const { value: path, done } = nodes.next();
        // Checked before adding, so the list never exceeds `maxMatches`.
        if (done || matches.length === maxMatches) return setFound({ matches, isComplete: true });
        if (path) matches.push(path);
        else {
          // Copied because the search goes on adding to `matches`. The paths inside stay the same
          // arrays, so the tree doesn't take the current match for a new one and scroll again.
          setFound({ matches: [...matches], isComplete: false });
          timer = setTimeout(search);
          return;
        }
      }
    };
    // Each change of the text restarts this wait, so fast typing doesn't begin a search per
    // letter. The later slices reuse `timer`, which lets the cleanup stop the search at whatever
    // stage it is.
    timer = setTimeout(search, 150);
    return () => clearTimeout(timer);
  }, [value, text]);
  return found;
}
