/*
 * Shows the conditions of the search as lines, with the words and brackets that join them. On each
 * render the flat filterArray is read into a tree of groups, which is laid out as lines. An edit
 * computes new conditions from that tree and passes them to changeConditions; the shared search
 * then renders the lines anew. Only the row keys and the line to focus are kept here.
 */
import { ButtonBase, IconButton, styled, Tooltip } from "@mui/material";
import { BracketsRoundIcon, PlusIcon, XIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { RowKeys } from "#base/row-keys";
import { tokens } from "#shell/theme";
import { AttributePicker } from "./attribute-picker.tsx";
import { ConditionFields } from "./condition-fields.tsx";
import {
  addBrackets,
  changeWord,
  type Group,
  type Line,
  linesOf,
  narrow,
  newFilter,
  readGroups,
  replacePart,
} from "./query/index.ts";
import { changeConditions, useShownSearch } from "./search-store.ts";

const { control } = tokens.height;
/**
 * A line is 4 px higher than a control. A bracket fills the whole line, so its pieces on
 * consecutive lines meet, while the opening and closing pieces leave these 4 px free at their
 * outer end.
 */
const line = control + 4;

/**
 * The 52 px before the value on a narrow container are the 44 px of the word and the gap of 8 px,
 * which aligns the value with the attribute above it. The note is at least as wide as the function
 * button, so lines with either end alike.
 */
const Lines = styled("ul")(({ theme }) => ({
  margin: 0,
  padding: 0,
  listStyle: "none",
  "& li": { display: "flex", alignItems: "center", gap: 8, height: line },
  // On a phone the value stands below its attribute, with the button that removes both.
  "@container (width < 400px)": {
    "& li": { flexWrap: "wrap", gap: "2px 8px", height: "auto", padding: "4px 0" },
    "& li > .attribute": { flex: "1 1 100px" },
    "& li > .operator": { flex: "1 1 76px" },
    "& li > .value": { flex: "1 1 120px", marginLeft: 52 },
  },
  "& .MuiButtonBase-root.word": {
    ...theme.typography.body1,
    justifyContent: "flex-end",
    height: control,
    fontWeight: 500,
    color: theme.vars.palette.here,
    "&:hover": { textDecoration: "underline" },
  },
  "& .bracket": {
    flex: "none",
    width: 6,
    height: line,
    borderLeft: `2px solid ${theme.vars.palette.edge}`,
    "&[data-opens=true]": {
      height: control,
      marginTop: 4,
      borderTop: `2px solid ${theme.vars.palette.edge}`,
    },
    "&[data-closes=true]": {
      height: control,
      marginBottom: 4,
      borderBottom: `2px solid ${theme.vars.palette.edge}`,
    },
  },
  "& .attribute": { flex: "0 1 200px", minWidth: 100 },
  "& .operator": { flex: "0 1 108px", minWidth: 76 },
  "& .value": { flex: "0 1 260px", minWidth: 80 },
  "& .function": { flex: "none", width: 52 },
  "& .note": { minWidth: 52, margin: 0, whiteSpace: "nowrap" },
  "& .MuiToggleButton-root.function": {
    border: 0,
    background: "none",
    color: theme.vars.palette.faint,
    textDecoration: "line-through",
    "&.Mui-selected": { color: theme.vars.palette.soft, textDecoration: "none" },
    "&:hover": { background: theme.vars.palette.hover },
  },
  "& .tools": { display: "flex", flex: "none" },
  "& .rare": tokens.hiddenFromAfar,
  "& li:hover .rare, & .rare:focus-visible": { opacity: 1 },
  "& .unknown, & .warning": { display: "flex", alignItems: "center", gap: 8, minWidth: 0 },
  "& .warning": { gap: 4, color: theme.vars.palette.warn },
}));

interface ConditionLineProps {
  /**
   * Must be the tree that the line was made from: Brackets tells the outermost group by identity,
   * which a tree from another render would not match.
   */
  root: Group;
  line: Line;
}

/** The word that joins a condition to those above; a click changes it. */
function Word({ root, line: { word } }: ConditionLineProps) {
  // A line without a word has nothing to join, so it gets a fixed text instead of a button.
  if (!word) return <span className="word">where</span>;
  // The word brings its own group and position, apart from those of the line, and these are what
  // changeWord gets.
  const { group, position } = word;
  return (
    <Tooltip describeChild title={group.join === "and" ? 'Change to "or"' : 'Change to "and"'}>
      <ButtonBase className="word" onClick={() => changeConditions(changeWord(root, group, position))}>
        {group.join}
      </ButtonBase>
    </Tooltip>
  );
}

/**
 * Offers to add brackets in the outermost group and to remove them in an inner one.
 */
function Brackets({ root, line: { group, position } }: ConditionLineProps) {
  // The first part of a group has no condition above it to be bracketed with. In the outermost
  // group, brackets around two of two parts would enclose everything, so they are offered from
  // three parts on: with a, b and c, on b and c.
  if (position === 0 || (group === root && group.parts.length < 3)) return null;
  // Both changes are functions, so the new conditions are computed on the click and not on each
  // render. To remove brackets, the parts of the group take the place of the group itself.
  const [label, change] =
    group === root
      ? ["Put in brackets with the condition above", () => addBrackets(root, group, position)]
      : ["Remove the brackets", () => replacePart(root, group, group.parts)];
  return (
    <Tooltip title={label}>
      <IconButton className="rare" aria-label={label} onClick={() => changeConditions(change())}>
        <BracketsRoundIcon />
      </IconButton>
    </Tooltip>
  );
}

/** The conditions of the search. */
export function Conditions() {
  const { filterArray, ftSearch } = useShownSearch();
  const root = readGroups(filterArray);
  const lines = linesOf(root);
  // Each change of the search makes all conditions anew, so they are compared by what they say.
  const [rowKeys] = useState(() => new RowKeys<string>());
  // The word and the brackets are left out of the text, so changing only these leaves a
  // condition's text the same and its row can keep its key.
  const keys = rowKeys.of(
    lines.map(({ filter: { joinOp, brackets, ...condition } }) => JSON.stringify(condition)),
  );
  /** The line whose value is entered next: at first that of a quick search. */
  const [entered, setEntered] = useState(0);
  return (
    <>
      <Lines aria-label="Conditions">
        {lines.map((line, index) => {
          const { filter, brackets } = line;
          return (
            <li key={keys[index]}>
              <Word root={root} line={line} />
              {brackets.map(({ opens, closes }, depth) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: brackets have no other identity.
                <span key={depth} className="bracket" data-opens={opens} data-closes={closes} />
              ))}
              <ConditionFields
                filter={filter}
                autoFocus={index === entered}
                onChange={(next) => {
                  // Marks the edited line as the one to focus. When the edit chose another
                  // attribute, the value field is mounted anew and takes the focus from this.
                  setEntered(index);
                  changeConditions(replacePart(root, filter, [next]));
                }}
              />
              <span className="tools">
                <Tooltip title="Remove">
                  <IconButton
                    aria-label={`Remove the condition on ${filter.attributeName}`}
                    onClick={({ currentTarget }) => {
                      // The button goes with its line; keys must still reach the search.
                      currentTarget.closest("form")?.focus();
                      // Two conditions can have the same text, so the index tells which of them
                      // goes. This comes before the change, because the render that follows asks
                      // for the keys of the shorter list.
                      rowKeys.remove(index);
                      changeConditions(replacePart(root, filter, []));
                    }}
                  >
                    <XIcon />
                  </IconButton>
                </Tooltip>
                <Brackets root={root} line={line} />
              </span>
            </li>
          );
        })}
      </Lines>
      <div className="add">
        <AttributePicker
          aria-label="Add condition"
          placeholder="Add condition"
          icon={<PlusIcon size={16} />}
          offers={(column) => column.filter}
          onPick={(column) => {
            // The index that the new condition will have as the last line: three conditions have 0
            // to 2, so the new one is 3. Its value field then gets the focus.
            setEntered(filterArray.length);
            changeConditions(narrow(root, newFilter(column, ftSearch)));
          }}
        />
      </div>
    </>
  );
}
