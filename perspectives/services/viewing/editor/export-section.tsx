/*
 * Edits which export dialogs a layout has and the entries that belong to them. Everything works on
 * one draft taken from context: each entry gets a panel, its type selects the editor, and an edit
 * goes back as a function of the latest draft. That lets one event make two changes in a row, as
 * choosing a form field does. Forms can nest, so their editor calls itself and a change climbs
 * level by level up to the entry.
 */
import { Box, Divider, ListItemText, MenuItem, Select } from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";
import { type JsonRecord, readRecord, readText } from "#base/json";
import { numberOf } from "#base/number";
import { tokens } from "#shell/theme";
import { BorderedPanel, CheckInput, FigureInput, TextInput } from "#shell/widgets";
import type { LayoutComponent } from "#viewer";
import { exportOptionLists } from "../layouts/export-options.ts";
import type { ListEdit } from "../layouts/list-edits.ts";
import { Fields, RowsEditor } from "../rows-editor.tsx";
import { bannerNames, exportContainers, exportDialogNames } from "./catalogues.ts";
import { ColorInput } from "./color-input.tsx";
import { useDraft } from "./draft-context.ts";
import { CatalogueChoice, LabelledValues, Nested, TextField } from "./editor-parts.tsx";
import { emptyPane, exportKeys, type LayoutEntry, readSlots } from "./layout-draft.ts";
import { addExportOptionEntry, chooseExportDialog, exportFormChoices, findEntry } from "./layout-edits.ts";

/** The export dialogs of a layout, with their forms, defaults, option lists and actions. */
export function ExportSection() {
  const { draft, update } = useDraft();
  const { exportDialogs, entries } = draft;
  // Ignores the new list and passes on the single edit, because a dialog brings entries of its own
  // that have to change along with the name. An edit without an item counts as "remove", and one
  // without an index gets the place after the last dialog: 1 when there is one dialog.
  function editDialogs(_: string[], edit: ListEdit<string>) {
    const name = "item" in edit ? edit.item : "remove";
    update((latest) => chooseExportDialog(latest, name, "index" in edit ? edit.index : exportDialogs.length));
  }
  return (
    <>
      <BorderedPanel title="Export dialogs">
        <RowsEditor
          label="Export dialogs"
          rows={exportDialogs}
          onChange={editDialogs}
          newRow={exportDialogNames.find((name) => !exportDialogs.includes(name))}
          addLabel="Add dialog"
        >
          {(name, replace) => (
            <CatalogueChoice label="Dialog" choices={exportDialogNames} value={name} onChange={replace} />
          )}
        </RowsEditor>
      </BorderedPanel>
      {exportKeys(exportDialogs, (key) => findEntry(entries, key) !== undefined).map((named) => (
        <BorderedPanel key={named.key} title={named.key}>
          <ExportEntry entry={findEntry(entries, named.key) ?? named} />
        </BorderedPanel>
      ))}
    </>
  );
}

/**
 * Selects the editor by the entry's type; any type without a case of its own is edited as a list
 * of options.
 */
function ExportEntry({ entry }: { entry: LayoutEntry }) {
  const { changeEntry } = useDraft();
  // Makes a handler for one field: set("title") returns a function that stores its argument as the
  // title. The change is built on the entry as it was rendered.
  const set = (field: string) => (value: unknown) => changeEntry(entry, { [field]: value });
  switch (entry.type) {
    case "Export":
      return (
        <Box sx={{ display: "grid", gap: 1 }}>
          <TextField label="Title" value={readText(entry.title)} onChange={set("title")} />
          <FormSlots list={entry.fields} onChange={set("fields")} />
        </Box>
      );
    case "ExportDefaults":
      return <DefaultsEditor entry={entry} />;
    case "ExportActions":
      return <LabelledValues label={entry.key} idKey="id" list={entry.actions} onChange={set("actions")} />;
    default:
      return (
        <LabelledValues label={entry.key} idKey="value" list={entry.options} onChange={set("options")} />
      );
  }
}

interface FormSlotsProps {
  list: unknown;
  onChange(slots: LayoutComponent[]): void;
  /** The container that holds them. */
  parent?: string;
}

/**
 * Edits one level of a form. A container's slot holds its own fields, which a nested copy of this
 * component edits; that copy reports its new list, this level puts it into the slot and reports
 * its own list in turn.
 */
function FormSlots({ list, onChange, parent }: FormSlotsProps) {
  const { changeEntries } = useDraft();
  return (
    <RowsEditor
      ordered
      label="Fields"
      rows={readSlots(list)}
      onChange={onChange}
      newRow={emptyPane}
      addLabel="Add field"
    >
      {(slot, replace) => {
        const isContainer = (component: string) => exportContainers.some(({ value }) => value === component);
        // Switching to a container keeps the rest of the slot, so going from FormSection to
        // FieldSet preserves the nested fields. Any other component starts as a bare slot, which
        // discards them. The second call hands the component to the option entries; since updates
        // apply in order, it works on entries that already contain the new slot.
        const pick = (component: string) => {
          replace(isContainer(component) ? { ...slot, component } : { component });
          changeEntries((entries) => addExportOptionEntry(entries, component));
        };
        // The title input appears for a FieldSet alone, though a title already typed stays in the
        // slot while another container is chosen.
        return (
          <>
            <Fields>
              <FieldChoice value={slot.component} parent={parent} onChange={pick} />
              {slot.component === "FieldSet" && (
                <TextInput
                  dense
                  aria-label="Title"
                  placeholder="Title"
                  value={slot.title ?? ""}
                  onChange={(title) => replace({ ...slot, title })}
                />
              )}
            </Fields>
            {isContainer(slot.component) && (
              <Nested>
                <FormSlots
                  list={slot.fields}
                  parent={slot.component}
                  onChange={(fields) => replace({ ...slot, fields })}
                />
              </Nested>
            )}
          </>
        );
      }}
    </RowsEditor>
  );
}

function FieldChoice({
  value,
  parent,
  onChange,
}: {
  value: string;
  parent?: string;
  onChange(value: string): void;
}) {
  // What is offered depends on whether the slot is nested, on its present value and on the
  // container around it; a missing parent means the top level of the form.
  const choices = exportFormChoices(parent !== undefined, value, parent);
  // A value that is not offered leaves this undefined. The select then gets "", as it must not
  // hold a value without a menu item, while the text shown still falls back to the raw value. For
  // an empty slot the search may find a divider, whose empty label leads to "Choose" all the same.
  const chosen = choices.find((choice) => choice.value === value);
  // Dividers share the empty value, so the items are keyed by their index, and an empty value is
  // never reported as a choice.
  return (
    <Select
      displayEmpty
      IconComponent={(props) => <CaretDownIcon {...props} size={14} style={{ top: "calc(50% - 7px)" }} />}
      sx={{ height: tokens.height.control }}
      slotProps={{ input: { "aria-label": "Field" } }}
      value={chosen ? value : ""}
      renderValue={() => chosen?.label || value || "Choose"}
      onChange={({ target }) => target.value && onChange(target.value)}
    >
      {[...choices.entries()].map(([index, choice]) =>
        choice.value === "" ? (
          <Divider key={index} />
        ) : (
          <MenuItem key={index} value={choice.value} sx={{ height: "auto" }}>
            <ListItemText primary={choice.label} secondary={choice.description} />
          </MenuItem>
        ),
      )}
    </Select>
  );
}

/** The values that an export dialog starts with, by the option list that each is chosen from. */
const defaultedValues = {
  pageOutput: "pageOutputOptions",
  pageSize: "pageSizeOptions",
  orientation: "orientationOptions",
  isoConformance: "isoOptions",
  layers: "layerOptions",
  compression: "compressionOptions",
  colorConversion: "colorConversionOptions",
  colorDepth: "colorDepthOptions",
} as const;

/**
 * Edits the values that a dialog starts with. A missing includeMarkups counts as ticked; just an
 * explicit false clears the box.
 */
function DefaultsEditor({ entry }: { entry: LayoutEntry }) {
  const { draft, changeEntry } = useDraft();
  // A default is offered when the draft has the entry with its option list: pageSize appears once
  // there is an entry "pageSizeOptions". The choices themselves come from the full list, not from
  // the layout's entry.
  const offered = Object.entries(defaultedValues).filter(([, list]) => findEntry(draft.entries, list));
  return (
    <Box sx={{ display: "grid", gap: 1 }}>
      {offered.map(([name, list]) => (
        <Fields key={name} sx={{ alignItems: "center" }}>
          <span>{name}</span>
          <CatalogueChoice
            label={name}
            choices={exportOptionLists[list]}
            value={readText(entry[name])}
            onChange={(value) => changeEntry(entry, { [name]: value })}
          />
        </Fields>
      ))}
      <CheckInput
        label="Include markups"
        value={entry.includeMarkups !== false}
        onChange={(includeMarkups) => changeEntry(entry, { includeMarkups })}
      />
      <BannerEditor
        settings={readRecord(entry.banners)}
        onChange={(banners) => changeEntry(entry, { banners })}
      />
    </Box>
  );
}

/**
 * Edits the banners as one record, keyed by the banner's name.
 */
function BannerEditor({
  settings,
  onChange,
}: {
  settings: JsonRecord;
  onChange(settings: JsonRecord): void;
}) {
  // The known names come first, followed by others that the layout has, and the set removes
  // duplicates. Settings with "Watermark" and "Footer" thus give eight rows, the last being
  // "Footer".
  return (
    <BorderedPanel title="Banners and Watermark">
      {[...new Set([...bannerNames, ...Object.keys(settings)])].map((name) => {
        const banner = readRecord(settings[name]);
        // Copies both levels, so the other banners and the other fields of this one are kept and
        // the record passed in stays unchanged.
        const set = (field: string) => (value: unknown) =>
          onChange({ ...settings, [name]: { ...banner, [field]: value } });
        // A size of 0 or an emptied one is stored as undefined, which JSON leaves out.
        // "sans-serif" is shown when no font is set, but it is not written until a font is chosen.
        return (
          <Box
            key={name}
            role="group"
            aria-label={name}
            sx={{
              display: "grid",
              gridTemplateColumns: "100px 1fr 84px 140px 150px",
              alignItems: "center",
              gap: "6px",
              mb: "6px",
            }}
          >
            <span>{name}</span>
            <TextInput
              dense
              aria-label="Text"
              placeholder="Text"
              value={readText(banner.text)}
              onChange={set("text")}
            />
            <FigureInput
              dense
              aria-label="Size"
              placeholder="Size"
              value={numberOf(readText(banner.size))}
              onChange={(size) => set("size")(size || undefined)}
            />
            <CatalogueChoice
              label="Font"
              choices={exportOptionLists.fontOptions}
              value={readText(banner.font) || "sans-serif"}
              onChange={set("font")}
            />
            {name === "Watermark" && (
              <ColorInput title="Color" withAlpha value={readText(banner.color)} onChange={set("color")} />
            )}
          </Box>
        );
      })}
    </BorderedPanel>
  );
}
