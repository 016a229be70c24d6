/*
 * Edits an ordered list of menu entry keys. The list belongs to the parent: moving, removing and
 * adding each compute a complete new list and hand it to `onChange`, and the screen changes once
 * the parent passes it back as `value`. Known keys get a label and an icon, while unknown ones are
 * kept and shown by their key.
 */
import { IconButton, styled, Tooltip } from "@mui/material";
import {
  BarcodeIcon,
  CalendarPlusIcon,
  ClockCounterClockwiseIcon,
  type Icon,
  LightningIcon,
  MinusIcon,
  QuestionIcon,
  ScanIcon,
  ShieldWarningIcon,
  SignatureIcon,
  StampIcon,
  SwapIcon,
  TextAaIcon,
  XIcon,
} from "@phosphor-icons/react";
import { tokens } from "#shell/theme";
import { Choice } from "#shell/widgets";
import { MoveButtons } from "./move-buttons.tsx";

/**
 * The order here is the order in which unused entries are offered for adding.
 */
const knownEntries = new Map<string, { label: string; icon: Icon }>([
  ["risk", { label: "Risk analysis", icon: ShieldWarningIcon }],
  ["quarrow", { label: "Text mining", icon: TextAaIcon }],
  ["capture", { label: "Capture", icon: ScanIcon }],
  ["barcode", { label: "Barcodes", icon: BarcodeIcon }],
  ["signature", { label: "Signature", icon: SignatureIcon }],
  ["transform", { label: "Transform", icon: SwapIcon }],
  ["automation", { label: "Automation", icon: LightningIcon }],
  ["newtrait", { label: "Add trait", icon: StampIcon }],
  ["history", { label: "History", icon: ClockCounterClockwiseIcon }],
  ["addevent", { label: "Add event", icon: CalendarPlusIcon }],
  ["divider1", { label: "First separator", icon: MinusIcon }],
  ["divider2", { label: "Second separator", icon: MinusIcon }],
]);

const List = styled("ul")(({ theme }) => ({
  listStyle: "none",
  margin: 0,
  padding: 0,
  "& li": { display: "flex", alignItems: "center", gap: 8, minHeight: tokens.height.listRow },
  "& code": { flex: 1, overflowWrap: "anywhere", color: theme.vars.palette.faint },
  // In a small window, they would lie on those of the next entry.
  "& .move": { flex: "none" },
}));

interface ContextMenuEditorProps {
  id?: string;
  /** Keys of the entries, in order. */
  value: readonly string[];
  /**
   * Gets the whole new list, never a single key.
   */
  onChange(keys: string[]): void;
}

/** The entries of the library's row menu, to be ordered, removed and added. */
export function ContextMenuEditor({ id, value, onChange }: ContextMenuEditorProps) {
  // Keys identify the rows and removal goes by key, so each may occur once: risk, history, risk
  // becomes risk, history. The parent gets the shortened list only with the next change.
  const keys = [...new Set(value)];
  const unused = [...knownEntries].filter(([key]) => !keys.includes(key));
  const remove = (key: string) => {
    onChange(keys.filter((other) => other !== key));
    // The pressed button disappears with its row, and keyboard focus would be lost. It moves to
    // the choice, which carries this id.
    if (id) document.getElementById(id)?.focus();
  };
  // The choice always shows the empty value, so it acts as a button for adding; picking the empty
  // entry itself does nothing.
  return (
    <>
      <List aria-label="Entries of the row menu">
        {keys.map((key, position) => (
          <ContextMenuEntry
            key={key}
            name={key}
            position={position}
            keys={keys}
            onMove={onChange}
            onRemove={remove}
          />
        ))}
      </List>
      <Choice
        id={id}
        aria-label="Add entry"
        value=""
        choices={[{ val: "", label: "Add entry" }, ...unused.map(([val, { label }]) => ({ val, label }))]}
        onChange={(key) => key && onChange([...keys, key])}
      />
    </>
  );
}

interface ContextMenuEntryProps {
  name: string;
  /**
   * Index in `keys`, the list without duplicates, and not in the parent's `value`.
   */
  position: number;
  keys: readonly string[];
  onMove(keys: string[]): void;
  onRemove(name: string): void;
}

function ContextMenuEntry({ name, position, keys, onMove, onRemove }: ContextMenuEntryProps) {
  // A key that isn't known falls back to its own name and a question mark, so it can still be
  // moved or removed.
  const { label = name, icon: EntryIcon = QuestionIcon } = knownEntries.get(name) ?? {};
  return (
    <li>
      <EntryIcon size={16} />
      {label}
      <code>{name}</code>
      <MoveButtons name={label} position={position} list={keys} onMove={onMove} />
      <Tooltip title={`Remove ${label}`}>
        <IconButton size="small" onClick={() => onRemove(name)}>
          <XIcon size={14} />
        </IconButton>
      </Tooltip>
    </li>
  );
}
