import { Button, IconButton, styled, Tooltip } from "@mui/material";
import {
  CaretDownIcon,
  CaretUpIcon,
  type Icon,
  PencilSimpleIcon,
  PlusIcon,
  XIcon,
} from "@phosphor-icons/react";
import { type MouseEvent, useState } from "react";
import { tokens } from "#shell/theme";
import { focusIfLost } from "#shell/widgets";
import { AttributePicker } from "./attribute-picker.tsx";
import {
  applyPick,
  editList,
  eventText,
  listOperation,
  type Phase,
  type PickerMode,
  type Purpose,
  searchRuleText,
} from "./phases.ts";

const Phases = styled("div")(({ theme }) => ({
  display: "grid",
  gap: 8,
  outline: "none",
  "& section": {
    padding: "8px 12px",
    border: `1px solid ${theme.vars.palette.rim}`,
    borderRadius: tokens.radius.panel,
  },
  "& section > .head": { display: "flex", alignItems: "center", gap: 8, marginBottom: 4 },
  "& h3": { ...theme.typography.h3, flex: 1, margin: 0 },
  "& .field": { display: "grid", gridTemplateColumns: `${tokens.width.label}px minmax(0, 1fr)` },
  "& .field > span, & .entry": { display: "flex", alignItems: "center", minHeight: tokens.height.iconButton },
  "& .field > span": { alignSelf: "start", color: theme.vars.palette.soft },
  "& .entry code": { marginRight: 8, overflowWrap: "anywhere" },
}));

/** What a phase holds for one purpose of the attribute picker. */
interface PhaseField {
  label: string;
  /** One of its entries. */
  one: string;
  mode: PickerMode;
  isList?: boolean;
  entries(phase: Phase): string[];
  /** The members that change by an operation on an entry. */
  edit(phase: Phase, index: number, operation: number): Phase;
}

const moveOrRemove = <Entry,>(list: readonly Entry[] = [], index: number, operation: number) =>
  editList(list, list[index] as Entry, index, operation);

const phaseFields: Record<Purpose, PhaseField> = {
  baseDate: {
    label: "Base dates",
    one: "base date",
    mode: "dates",
    isList: true,
    entries: ({ baseDate }) => baseDate ?? [],
    edit: ({ baseDate }, index, operation) => ({ baseDate: moveOrRemove(baseDate, index, operation) }),
  },
  eventTrigger: {
    label: "Event trigger",
    one: "event trigger",
    mode: "own",
    entries: (phase) => (phase.eventRule ? [eventText(phase)] : []),
    edit: () => ({ eventRule: undefined, triggerCategory: undefined, triggerType: undefined }),
  },
  taggingAttribute: {
    label: "Tagging attribute",
    one: "tagging attribute",
    mode: "own",
    entries: ({ taggingAttribute }) => (taggingAttribute ? [taggingAttribute] : []),
    edit: () => ({ taggingAttribute: undefined }),
  },
  searchRules: {
    label: "Search rules",
    one: "search rule",
    mode: "system",
    isList: true,
    entries: ({ searchRules }) => searchRules?.map(searchRuleText) ?? [],
    edit: ({ searchRules }, index, operation) => ({
      searchRules: moveOrRemove(searchRules, index, operation),
    }),
  },
};

const purposes = Object.keys(phaseFields) as Purpose[];

/** A pressed button may vanish or become disabled, and the focus would fall to the page. */
function keepFocus({ currentTarget }: MouseEvent<HTMLElement>): void {
  requestAnimationFrame(() => focusIfLost(currentTarget));
}

interface PhaseEditorProps {
  phases: readonly Phase[];
  onChange(phases: Phase[]): void;
}

/** The phases of a retention policy, in their order. */
export function PhaseEditor({ phases, onChange }: PhaseEditorProps) {
  const shown = phases.length > 0 ? phases : [{}];
  const edit = (index: number, operation: number, phase: Phase = {}) =>
    onChange(editList(shown, phase, index, operation));
  return (
    <Phases className="whole" tabIndex={-1} onClick={keepFocus}>
      {shown.map((phase, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a phase is known by its position.
        <section key={index} aria-label={`Phase ${index + 1}`}>
          <div className="head">
            <h3>Phase {index + 1}</h3>
            <Button disabled={index === 0} onClick={() => edit(index, listOperation.up)}>
              Up
            </Button>
            <Button disabled={index === shown.length - 1} onClick={() => edit(index, listOperation.down)}>
              Down
            </Button>
            <Button disabled={shown.length === 1} onClick={() => edit(index, listOperation.remove)}>
              Remove
            </Button>
            <Button onClick={() => onChange(shown.toSpliced(index + 1, 0, {}))}>Add</Button>
          </div>
          {purposes.map((purpose) => (
            <FieldEntries
              key={purpose}
              purpose={purpose}
              phase={phase}
              onChange={(changed) => edit(index, listOperation.replace, changed)}
            />
          ))}
        </section>
      ))}
    </Phases>
  );
}

interface FieldEntriesProps {
  purpose: Purpose;
  phase: Phase;
  onChange(phase: Phase): void;
}

function FieldEntries({ purpose, phase, onChange }: FieldEntriesProps) {
  const { label, one, mode, isList, entries, edit } = phaseFields[purpose];
  /** Index of the entry that the picker is open for. */
  const [picking, setPicking] = useState<number | null>(null);
  const texts = entries(phase);
  const apply = (index: number, operation: number) => () =>
    onChange({ ...phase, ...edit(phase, index, operation) });
  const button = (name: string, ButtonIcon: Icon, onClick: () => void) => (
    <Tooltip title={name}>
      <IconButton onClick={onClick}>
        <ButtonIcon size={14} />
      </IconButton>
    </Tooltip>
  );
  return (
    <div className="field">
      <span>{label}</span>
      <div>
        {texts.map((text, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same attribute may be listed twice.
          <div key={index} className="entry">
            <code>{text}</code>
            {button(`Change ${one}`, PencilSimpleIcon, () => setPicking(index))}
            {button(`Remove ${one}`, XIcon, apply(index, listOperation.remove))}
            {index > 0 && button(`Move ${one} up`, CaretUpIcon, apply(index, listOperation.up))}
            {index < texts.length - 1 &&
              button(`Move ${one} down`, CaretDownIcon, apply(index, listOperation.down))}
          </div>
        ))}
        {(isList || texts.length === 0) && button(`Add ${one}`, PlusIcon, () => setPicking(texts.length))}
      </div>
      {picking !== null && (
        <AttributePicker
          title={`Select ${one}`}
          mode={mode}
          onPick={(picked) => onChange(applyPick(phase, purpose, picking, picked))}
          onClose={() => setPicking(null)}
        />
      )}
    </div>
  );
}
