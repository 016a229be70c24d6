/*
 * Shows a slot of a layout with the choice of its component and, when opened, its settings. A slot
 * keeps some settings itself and others in the draft entry that its `layoutKey` names, so a change
 * goes up through `onChange`, into the entries through the draft context, or both. Containers show
 * a further `SlotEditor` for each pane or tab, which makes the editor recursive. `around` carries
 * the keys passed on the way down and stops a container that holds itself.
 */
import { Box, Button } from "@mui/material";
import { SlidersHorizontalIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useState } from "react";
import { readRecord, readText } from "#base/json";
import { numberOf } from "#base/number";
import { FigureInput, StackedField, TextInput, useTyped } from "#shell/widgets";
import type { LayoutComponent } from "#viewer";
import { Fields, RowButton, RowsEditor } from "../rows-editor.tsx";
import {
  type CatalogueComponent,
  componentCatalogue,
  navigationFilters,
  searchOptions,
} from "./catalogues.ts";
import { useDraft } from "./draft-context.ts";
import { CatalogueChoice, LabelledValues, NameChecks, Nested, TextField } from "./editor-parts.tsx";
import { emptyPane, type LayoutEntry, paletteTypes, readSlots } from "./layout-draft.ts";
import {
  changeLayoutKey,
  checkLayoutKey,
  findEntry,
  pickComponent,
  propsEditorTitle,
  type SlotPlace,
  type SlotState,
  styleEditorTitle,
} from "./layout-edits.ts";
import { PalettesEditor } from "./palettes-editor.tsx";

interface SlotEditorProps extends SlotPlace {
  /**
   * Selects which part of the catalogue is offered, panes or toolbar controls.
   */
  kind: CatalogueComponent["action"];
  slot: LayoutComponent;
  onChange(slot: LayoutComponent): void;
  /** The keys of the panes around it. */
  around?: string[];
}

const containerTypes = ["FullSizeSplitPane", "TabContainer"];

/** A slot's component with its settings. The slots inside a container follow below it. */
export function SlotEditor({ kind, slot, onChange, around = [], ...place }: SlotEditorProps) {
  const { draft, changeEntries } = useDraft();
  const [isOpen, setIsOpen] = useState(false);
  const { component, layoutKey: key } = slot;
  // Entries, the toolbar and the unknown members are all written to one object, so a new key must
  // not meet any of these names.
  const state = { slot, entries: draft.entries, otherKeys: [draft.topToolbar, ...Object.keys(draft.others)] };
  const listed = componentCatalogue.find(({ value }) => value === component);
  // Also true for a slot that lacks its key although its component needs one, so that the key can
  // be typed in.
  const hasKey = key !== undefined || listed?.layoutKey !== undefined;
  // A container that appears again inside itself gets no entry: with the tab container "tabs" as
  // its own tab, the inner one shows its choice and key but no further tabs. A key that has no
  // entry yet gets a bare one, so its fields can still be shown.
  const entry =
    key && !around.includes(key) ? (findEntry(draft.entries, key) ?? { key, type: component }) : undefined;
  // A pane has at least its `eventKey` to set; a control needs a key or a size.
  const hasSettings = component !== "" && (kind === "pane" || hasKey || "size" in slot);
  // The entries have to go first. They were computed from this render's draft, in which the
  // container around the slot still has the old pane or tab; set after `onChange`, they would undo
  // the change of the slot.
  function apply(changed: SlotState) {
    changeEntries(() => changed.entries);
    onChange(changed.slot);
  }
  return (
    <div>
      <Fields>
        <CatalogueChoice
          label={kind === "pane" ? "Pane" : "Control"}
          choices={componentCatalogue.filter(({ action }) => action === kind)}
          value={component}
          onChange={(picked) => apply(pickComponent(state, picked, place))}
        />
        <RowButton
          label="Settings"
          icon={SlidersHorizontalIcon}
          disabled={!hasSettings}
          onClick={() => setIsOpen(!isOpen)}
        />
      </Fields>
      {isOpen && hasSettings && (
        <Nested>
          {"size" in slot && <h4>{styleEditorTitle(slot)}</h4>}
          {entry && propsEditorTitle(entry) && <h4>{propsEditorTitle(entry)}</h4>}
          <Fields>
            {hasKey && <LayoutKeyField state={state} place={place} apply={apply} />}
            <SlotFields kind={kind} slot={slot} onChange={onChange} isTitled={place.isTitled} />
          </Fields>
          {entry && <EntryFields entry={entry} />}
        </Nested>
      )}
      {entry && containerTypes.includes(entry.type) && (
        <InnerSlots entry={entry} around={[...around, entry.key]} />
      )}
    </div>
  );
}

interface LayoutKeyFieldProps {
  state: SlotState;
  place: SlotPlace;
  apply(changed: SlotState): void;
}

/** A typed key applies on Enter, or when the field is left. The key of another entry of the same type can be reused. */
function LayoutKeyField({ state, place, apply }: LayoutKeyFieldProps) {
  const { slot, entries } = state;
  const [typed, setTyped] = useTyped(slot.layoutKey);
  // Spaces around the typed text don't count. Until something is typed, the slot's present key is
  // checked.
  const key = typed?.trim() ?? slot.layoutKey ?? "";
  // A slot without a key shows no error before the user has typed something.
  const error = typed === undefined && !slot.layoutKey ? "" : checkLayoutKey(state, key, place);
  // Typing the key of another entry also gives the error that it exists, and the Reuse button is
  // the way past it. The type has to match, or the slot would take over settings made for another
  // component.
  const canReuse = key !== slot.layoutKey && findEntry(entries, key)?.type === slot.component;
  // Does nothing while there is an error. Leaving the field with the same key is harmless, as
  // `changeLayoutKey` then returns the state it was given.
  const rename = () => error || apply(changeLayoutKey(state, key, false, place));
  const renameOnEnter = (event: KeyboardEvent) => {
    // With an unchanged key, Enter goes on to the dialog as usual.
    if (event.key !== "Enter" || key === slot.layoutKey) return;
    // The dialog around the editor would end with the old key.
    event.preventDefault();
    // With an invalid key this changes nothing, and the field keeps the text and its error.
    rename();
  };
  return (
    <>
      <StackedField label="layoutKey" error={error || undefined}>
        {(field) => (
          <Box onKeyDown={renameOnEnter}>
            <TextInput {...field} dense code value={typed ?? key} onChange={setTyped} onBlur={rename} />
          </Box>
        )}
      </StackedField>
      {canReuse && (
        <Button sx={{ mt: "20px" }} onClick={() => apply(changeLayoutKey(state, key, true, place))}>
          Reuse
        </Button>
      )}
    </>
  );
}

/** The settings that stand in the slot itself. */
function SlotFields({ kind, slot, onChange, isTitled }: SlotEditorProps) {
  // A slot without `props` starts from an empty record, and the first text typed creates them.
  // Other members are copied along.
  const props = readRecord(slot.props);
  const propField = (label: string, name: string) => (
    <TextField
      label={label}
      value={readText(props[name])}
      onChange={(text) => onChange({ ...slot, props: { ...props, [name]: text } })}
    />
  );
  // Clearing the size stores "" and doesn't remove the member. The field is shown by `"size" in
  // slot`, so it would vanish while the user is typing if the member were removed.
  return (
    <>
      {isTitled && (
        <TextField
          label="Title"
          value={slot.title ?? ""}
          onChange={(title) => onChange({ ...slot, title })}
        />
      )}
      {kind === "pane" && propField("eventKey", "eventKey")}
      {slot.component === "CustomPane" && propField("Text", "text")}
      {"size" in slot && (
        <StackedField label="Size">
          {(field) => (
            <FigureInput
              {...field}
              dense
              hasDecimal
              value={numberOf(readText(slot.size))}
              onChange={(size) => onChange({ ...slot, size: size ?? "" })}
            />
          )}
        </StackedField>
      )}
    </>
  );
}

/** The settings that stand in the slot's entry. */
function EntryFields({ entry }: { entry: LayoutEntry }) {
  const { changeEntry } = useDraft();
  // Takes the field first and returns the handler for its input; only that field of the entry is
  // passed on as changed.
  const set = (field: string) => (value: unknown) => changeEntry(entry, { [field]: value });
  const text = (label: string, field: string) => (
    <TextField label={label} value={readText(entry[field])} onChange={set(field)} />
  );
  // These types share one editor for their `items`, so they are handled before the switch, which
  // has no case for them.
  if (paletteTypes.includes(entry.type))
    return <PalettesEditor palettes={entry.items} onChange={set("items")} />;
  switch (entry.type) {
    case "FullSizeSplitPane":
      return (
        <Fields>
          <StackedField label="primary">
            {() => (
              <CatalogueChoice
                label="primary"
                choices={["first", "second"]}
                value={readText(entry.primary)}
                onChange={set("primary")}
              />
            )}
          </StackedField>
          {text("sidebarName", "sidebarName")}
          {text("activeTab", "activeTab")}
        </Fields>
      );
    case "TabContainer":
      // If no split pane around it gives a name, `checkLayoutKey` holds the container's key
      // against this one.
      return text("sidebarName", "sidebarName");
    case "NavigationPane":
      return <NameChecks names={navigationFilters} list={entry.filters} onChange={set("filters")} />;
    case "SearchTextInput":
      return <NameChecks names={searchOptions} list={entry.searchOptions} onChange={set("searchOptions")} />;
    // Reached by every type without a case above, custom buttons and dropdowns among them. Only
    // dropdowns have options to choose from.
    default:
      return (
        <>
          <Fields>
            {text("Label", "label")}
            {text("Icon", "icon")}
            {text("Tooltip", "toolTip")}
          </Fields>
          {entry.type === "CustomDropdown" && (
            <LabelledValues label="Options" idKey="value" list={entry.options} onChange={set("options")} />
          )}
        </>
      );
  }
}

/** The panes of a split pane, or the tabs of a tab container. */
function InnerSlots({ entry, around }: { entry: LayoutEntry; around: string[] }) {
  const { changeEntry } = useDraft();
  // Tabs can be added, moved and removed, and carry titles. They get no `sidebarName`, so a tab
  // container placed in a tab takes a free key of its own.
  if (entry.type === "TabContainer") {
    return (
      <Nested>
        <RowsEditor
          ordered
          label={`Tabs of ${entry.key}`}
          rows={readSlots(entry.tabs)}
          onChange={(tabs) => changeEntry(entry, { tabs })}
          newRow={emptyPane}
          addLabel="Add tab"
        >
          {(slot, replace) => (
            <SlotEditor kind="pane" isTitled slot={slot} onChange={replace} around={around} />
          )}
        </RowsEditor>
      </Nested>
    );
  }
  // A split pane without panes shows two empty ones, which are stored with the first change to
  // either. The number of panes is fixed here, so the index can serve as key. `with` copies the
  // list and replaces one pane, and an empty `sidebarName` puts no demand on the keys of tab
  // containers inside.
  const panes = readSlots(entry.panes ?? [emptyPane, emptyPane]);
  return (
    <Nested>
      {[...panes.entries()].map(([index, slot]) => (
        <SlotEditor
          key={index}
          kind="pane"
          slot={slot}
          sidebarName={readText(entry.sidebarName)}
          around={around}
          onChange={(pane) => changeEntry(entry, { panes: panes.with(index, pane) })}
        />
      ))}
    </Nested>
  );
}
