import { Box, Button, FormHelperText, IconButton, styled, Tooltip } from "@mui/material";
import { CaretDownIcon, CaretRightIcon, PlusIcon, TrashIcon } from "@phosphor-icons/react";
import {
  type KeyboardEvent,
  memo,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { writeDigits } from "#base/number";
import { RowKeys } from "#base/row-keys";
import {
  getSchemaProperties,
  isDataGrid,
  isRepeating,
  isValidPattern,
  type JsonSchema,
} from "#forms/definition";
import { tokens } from "#shell/theme";
import { CheckInput, Choice, FieldGrid, guardWindow, StackedField, TextInput } from "#shell/widgets";
import { OptionsDialog } from "./options-dialog.tsx";
import * as edits from "./schema-edits.ts";

/** As many rows as fill a window are drawn at once. */
const firstRows = 30;

/** The Tab key has to find the next row's fields, so they are there before they are in view. */
const nearby: IntersectionObserverInit & { scrollMargin: string } = {
  rootMargin: "600px",
  scrollMargin: "600px",
};

const Rows = styled("div")(({ theme }) => ({
  display: "grid",
  gap: 6,
  "& .line": {
    display: "grid",
    gridTemplateColumns: "auto 1fr 1fr 150px auto auto",
    alignItems: "center",
    gap: 8,
    minHeight: tokens.height.controlInForm,
  },
  "& .line > label": { margin: 0 },
  "& .details": {
    display: "grid",
    gap: 12,
    margin: "8px 0 8px 14px",
    padding: "0 0 0 22px",
    borderLeft: `1px solid ${theme.vars.palette.line}`,
  },
  "& .actions": { display: "flex", alignItems: "center", gap: 8 },
  "& > button": { justifySelf: "start" },
}));

const keywordLabels: Record<string, string> = {
  minLength: "Minimum length",
  maxLength: "Maximum length",
  pattern: "Pattern",
  minimum: "Minimum",
  maximum: "Maximum",
  minItems: "Minimum entries",
  maxItems: "Maximum entries",
  description: "Description",
};

const keywordsByType: Record<string, string[]> = {
  string: ["minLength", "maxLength", "pattern"],
  ...Object.fromEntries(
    ["integer", "number", "bigint", "decimal", "currency"].map((type) => [type, ["minimum", "maximum"]]),
  ),
};

const typesWithOptions = ["string", "integer", "number", "user", "group", "userorgroup"];

interface PropertyListProps {
  schemas: edits.Schemas;
  onChange(schemas: edits.Schemas): void;
  /** Lists the columns of this data grid in place of the form's properties. */
  grid?: string;
}

/** What the rows share. It stays the same object, so that an edit draws only its own row anew. */
interface Editor {
  getSchemas(): edits.Schemas;
  onChange(schemas: edits.Schemas): void;
  /** Shows the details of the row with that key, and of no other. */
  expand(rowKey: number | undefined): void;
}

export function PropertyList({ schemas, onChange, grid }: PropertyListProps) {
  const owner = edits.getOwner(schemas, grid);
  const properties = getSchemaProperties(owner);
  const required = new Set(owner?.required);
  // A renamed row stays the same one.
  const [rowKeys] = useState(() => new RowKeys<string>());
  const keys = rowKeys.of(properties.map(([name]) => name));
  /** The key of the row that shows its details. */
  const [expanded, setExpanded] = useState<number>();
  /** The row whose name takes the focus when it appears. */
  const [addedAt, setAddedAt] = useState<number>();
  const add = () => {
    setAddedAt(properties.length);
    onChange(edits.addProperty(schemas, grid));
  };
  const latest = useRef({ schemas, onChange });
  useLayoutEffect(() => {
    latest.current = { schemas, onChange };
  });
  const [editor] = useState<Editor>(() => ({
    getSchemas: () => latest.current.schemas,
    onChange: (next) => latest.current.onChange(next),
    expand: setExpanded,
  }));
  return (
    <Rows>
      {properties.map(([name, property], position) => {
        const rowKey = keys[position] as number;
        return (
          <PropertyRow
            key={rowKey}
            {...{ editor, rowKey, name, grid, property }}
            isRequired={required.has(name)}
            isFirst={position < firstRows || position === addedAt}
            isAdded={position === addedAt}
            openSchemas={rowKey === expanded ? schemas : undefined}
          />
        );
      })}
      <Button startIcon={<PlusIcon size={16} />} onClick={add}>
        {grid === undefined ? "Add property" : "Add column"}
      </Button>
    </Rows>
  );
}

interface PropertyRowProps {
  editor: Editor;
  rowKey: number;
  name: string;
  grid?: string;
  property: JsonSchema;
  isRequired: boolean;
  isFirst: boolean;
  isAdded: boolean;
  /** For the row that shows its details. */
  openSchemas?: edits.Schemas;
}

/** Until it comes near the window, a row is plain text. */
const PropertyRow = memo(function PropertyRow(props: PropertyRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const wasNear = useWasNear(row, props.isFirst);
  const { name, property } = props;
  return (
    <div ref={row}>
      {wasNear ? (
        <PropertyFields {...props} />
      ) : (
        <div className="line">
          <span />
          <span>{name}</span>
          <span>{edits.getKeyword(property, "title")}</span>
        </div>
      )}
    </div>
  );
});

function PropertyFields(props: PropertyRowProps) {
  const { editor, rowKey, name, grid, property, isRequired, isAdded, openSchemas } = props;
  const { getSchemas, onChange } = editor;
  const address = { name, grid };
  const isExpanded = openSchemas !== undefined;
  const [typedName, setTypedName] = useState<string>();
  const isRenaming = typedName !== undefined && typedName !== name;
  // A reload doesn't leave the field.
  useEffect(() => (isRenaming ? guardWindow() : undefined), [isRenaming]);
  const [problem, setProblem] = useState("");
  const rename = () => {
    const newName = typedName?.trim() ?? name;
    const renamed = newName === name ? undefined : edits.renameProperty(getSchemas(), address, newName);
    setTypedName(undefined);
    setProblem(renamed?.ok === false ? renamed.reason : "");
    if (renamed?.ok) onChange(renamed.data);
  };
  const renameOnEnter = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || typedName === undefined) return;
    // A dialog around the editor would end with the old name.
    event.preventDefault();
    rename();
  };
  const type = edits.getShownType(property);
  const types = Object.entries({ [type]: { label: type }, ...edits.propertyTypes })
    .filter(([val]) => val === type || val !== "datagrid" || grid === undefined)
    .map(([val, { label }]) => ({ val, label }));
  const Caret = isExpanded ? CaretDownIcon : CaretRightIcon;
  return (
    <>
      <div className="line">
        <IconButton
          aria-label={`Details of ${name}`}
          aria-expanded={isExpanded}
          onClick={() => editor.expand(isExpanded ? undefined : rowKey)}
        >
          <Caret size={14} />
        </IconButton>
        <Box onKeyDown={renameOnEnter}>
          <TextInput
            dense
            code
            autoFocus={isAdded}
            aria-label={`Name of ${name}`}
            value={typedName ?? name}
            onChange={setTypedName}
            onBlur={rename}
          />
        </Box>
        <TextInput
          dense
          aria-label={`Title of ${name}`}
          placeholder="Title"
          value={edits.getKeyword(property, "title")}
          onChange={(text) => onChange(edits.setKeyword(getSchemas(), address, "title", text))}
        />
        <Choice
          dense
          aria-label={`Type of ${name}`}
          choices={types}
          value={type}
          onChange={(next) => onChange(edits.setType(getSchemas(), address, next))}
        />
        <CheckInput
          label="Required"
          value={isRequired}
          onChange={(required) => onChange(edits.setRequired(getSchemas(), address, required))}
        />
        <Tooltip title={`Remove ${name}`}>
          <IconButton onClick={() => onChange(edits.removeProperty(getSchemas(), address))}>
            <TrashIcon size={16} />
          </IconButton>
        </Tooltip>
      </div>
      {problem && (
        <FormHelperText error role="alert">
          {problem}
        </FormHelperText>
      )}
      {openSchemas && (
        <PropertyDetails key={type} schemas={openSchemas} {...{ onChange, address, property }} />
      )}
    </>
  );
}

/** Whether the element has come near the window yet. From then on it stays drawn, with what is being typed in it. */
function useWasNear(element: RefObject<HTMLElement | null>, isFirst: boolean): boolean {
  const [wasNear, setNear] = useState(isFirst);
  useEffect(() => {
    if (wasNear || !element.current) return;
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && setNear(true), nearby);
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, wasNear]);
  return wasNear;
}

interface PropertyProps extends Omit<PropertyListProps, "grid"> {
  address: edits.PropertyAddress;
  property: JsonSchema;
}

function PropertyDetails(props: PropertyProps) {
  const { schemas, onChange, address, property } = props;
  const [showsOptions, setShowsOptions] = useState(false);
  const type = edits.getShownType(property);
  const isList = property.type === "array";
  const keywords = [
    ...(keywordsByType[type] ?? []),
    ...(isList ? ["minItems", "maxItems"] : []),
    "description",
  ];
  const canRepeat = address.grid === undefined && type !== "boolean" && (!isList || isRepeating(property));
  return (
    <div className="details">
      <FieldGrid columns={4}>
        {keywords.map((keyword) => (
          <KeywordField key={keyword} keyword={keyword} {...props} />
        ))}
      </FieldGrid>
      {isDataGrid(property) && address.grid === undefined ? (
        <PropertyList schemas={schemas} onChange={onChange} grid={address.name} />
      ) : (
        <div className="actions">
          {canRepeat && (
            <CheckInput
              label="Repeating"
              value={isList}
              onChange={(repeating) => onChange(edits.setRepeating(schemas, address, repeating))}
            />
          )}
          {typesWithOptions.includes(type) && <Button onClick={() => setShowsOptions(true)}>Options</Button>}
        </div>
      )}
      {showsOptions && <OptionsDialog {...props} onClose={() => setShowsOptions(false)} />}
    </div>
  );
}

/** Shows the typed text while it has the focus, so that a sign or a half-written pattern can be typed. */
function KeywordField({
  schemas,
  onChange,
  address,
  property,
  keyword,
}: PropertyProps & { keyword: string }) {
  const [typed, setTyped] = useState<string>();
  const stored = edits.getKeyword(property, keyword);
  const isLimit = /^m(in|ax)/.test(keyword);
  const isUsable = (text?: string) => keyword !== "pattern" || isValidPattern(text);
  const change = (text: string) => {
    setTyped(text);
    if (isUsable(text)) onChange(edits.setKeyword(schemas, address, keyword, text));
  };
  return (
    <StackedField
      label={keywordLabels[keyword] ?? keyword}
      error={isUsable(typed) ? undefined : "Not a regular expression"}
    >
      {(field) => (
        <TextInput
          {...field}
          dense
          value={typed ?? (isLimit ? writeDigits(stored, { useGrouping: false }) : stored)}
          onChange={change}
          onBlur={() => isUsable(typed) && setTyped(undefined)}
        />
      )}
    </StackedField>
  );
}
