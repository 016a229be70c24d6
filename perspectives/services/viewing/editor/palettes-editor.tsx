/*
 * Edits the tool palettes in a pane's entry: rows of palettes, in each of them rows of tools, and
 * in each tool its properties. Nothing is kept in state here; each change builds a new object and
 * passes it up, level by level, until `onChange` gets the whole list. The tool catalogue decides
 * which properties a tool can have, and its default values decide which input a property gets.
 */
import { PlusIcon } from "@phosphor-icons/react";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { numberOf } from "#base/number";
import { CheckInput, FigureInput, TextInput } from "#shell/widgets";
import { Fields, RowButton, RowsEditor } from "../rows-editor.tsx";
import { type ToolValue, toolCatalogue } from "./catalogues.ts";
import { ColorInput } from "./color-input.tsx";
import { CatalogueChoice, Nested } from "./editor-parts.tsx";
import { editToolProp, type Tool } from "./layout-edits.ts";

const toolNames = [...toolCatalogue.keys()];

/**
 * Keeps the other fields of a tool, and makes its name a text so that the catalogue can be asked
 * for it.
 */
const readTools = (list: unknown): Tool[] =>
  readList(list)
    .map(readRecord)
    .map((tool) => ({ ...tool, tool: readText(tool.tool) }));

/** The tool palettes of a markup pane. */
export function PalettesEditor({
  palettes,
  onChange,
}: {
  /**
   * Comes from an entry as it is; a pane that has no palettes yet passes `undefined`.
   */
  palettes: unknown;
  /**
   * Gets the complete list, not just the palette that changed.
   */
  onChange(palettes: JsonRecord[]): void;
}) {
  return (
    <RowsEditor<JsonRecord>
      ordered
      label="Palettes"
      rows={readList(palettes).map(readRecord)}
      onChange={onChange}
      newRow={{ title: "", tools: [] }}
      addLabel="Add palette"
    >
      {(palette, replace) => (
        <>
          <TextInput
            dense
            aria-label="Palette title"
            placeholder="Palette title"
            value={readText(palette.title)}
            onChange={(title) => replace({ ...palette, title })}
          />
          <Nested>
            <RowsEditor
              ordered
              label="Tools"
              rows={readTools(palette.tools)}
              onChange={(tools) => replace({ ...palette, tools })}
              newRow={{ tool: "rectangle" }}
              addLabel="Add tool"
            >
              {(tool, replaceTool) => <ToolEditor tool={tool} onChange={replaceTool} />}
            </RowsEditor>
          </Nested>
        </>
      )}
    </RowsEditor>
  );
}

/**
 * Choosing another tool starts over with its name alone, since the old properties may not exist
 * for the new one.
 */
function ToolEditor({ tool, onChange }: { tool: Tool; onChange(tool: Tool): void }) {
  // A tool that isn't in the catalogue has no defaults, so "Add property" is disabled for it.
  const defaults = toolCatalogue.get(tool.tool) ?? {};
  const props = Object.entries(tool.props ?? {});
  // Only properties that the tool lacks are offered. `editToolProp` therefore meets a new name
  // when one is added or exchanged, and takes the default from the catalogue; the `undefined`
  // passed as value is never used.
  const unset = Object.keys(defaults).filter((name) => !props.some(([other]) => other === name));
  return (
    <>
      <Fields>
        <CatalogueChoice
          label="Tool"
          choices={toolNames}
          value={tool.tool}
          onChange={(name) => onChange({ tool: name })}
        />
        <RowButton
          label="Add property"
          icon={PlusIcon}
          disabled={unset.length === 0}
          onClick={() => onChange(editToolProp(tool, unset[0] ?? "", undefined))}
        />
      </Fields>
      {props.length > 0 && (
        <Nested>
          <RowsEditor
            label="Properties"
            rows={props}
            onChange={(kept) => onChange({ ...tool, props: Object.fromEntries(kept) })}
          >
            {([name, value]) => (
              <Fields>
                <CatalogueChoice
                  label="Property"
                  choices={unset}
                  value={name}
                  onChange={(other) => onChange(editToolProp(tool, other, undefined, name))}
                />
                <ToolValueInput
                  name={name}
                  example={defaults[name] ?? ""}
                  value={value}
                  onChange={(changed) => onChange(editToolProp(tool, name, changed))}
                />
              </Fields>
            )}
          </RowsEditor>
        </Nested>
      )}
    </>
  );
}

interface ToolValueInputProps {
  name: string;
  /** Tells the kind of the value. */
  example: ToolValue;
  /**
   * May be of another kind than `example`, as it comes from the layout; the inputs convert it for
   * display.
   */
  value: unknown;
  onChange(value: ToolValue): void;
}

function ToolValueInput({ name, example, value, onChange }: ToolValueInputProps) {
  const field = { dense: true, "aria-label": name };
  // The kind goes by the catalogue's default and not by the value, so a property with an
  // unexpected value still gets the input that suits it. Here anything but `true` shows as
  // unchecked.
  if (typeof example === "boolean")
    return <CheckInput label={name} value={value === true} onChange={onChange} />;
  // A cleared field passes on "" and not `undefined`, so the property stays in the list.
  if (typeof example === "number")
    return (
      <FigureInput
        {...field}
        hasDecimal
        value={numberOf(readText(value))}
        onChange={(number) => onChange(number ?? "")}
      />
    );
  // Typing "a,b" gives ["a", "b"]. Empty text is handled apart, because splitting it would give a
  // list with one empty item. Spaces around the commas stay part of the items.
  if (Array.isArray(example)) {
    return (
      <TextInput
        {...field}
        placeholder="Separated by commas"
        value={readList(value).join(",")}
        onChange={(text) => onChange(text ? text.split(",") : [])}
      />
    );
  }
  // Only a text is left at this point. A default such as "#ff0000ff" has nine characters, more
  // than the seven of "#rrggbb", and so gets a color input with alpha; "#ff0000" gets one without.
  if (example.startsWith("#"))
    return (
      <ColorInput
        title={name}
        withAlpha={example.length > "#rrggbb".length}
        value={readText(value)}
        onChange={onChange}
      />
    );
  return <TextInput {...field} value={readText(value)} onChange={onChange} />;
}
