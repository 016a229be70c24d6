import { Box, Button, FormHelperText, IconButton, styled, Tooltip } from "@mui/material";
import { CaretDownIcon, CaretRightIcon, PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useState } from "react";
import { RowKeys } from "#base/row-keys";
import {
  getSchemaProperties,
  isDataGrid,
  isRepeating,
  isRequired,
  isValidPattern,
  type JsonSchema,
} from "#forms/definition";
import { CheckInput, Choice, FieldGrid, StackedField, TextInput } from "#shell/widgets";
import { OptionsDialog } from "./options-dialog.tsx";
import * as edits from "./schema-edits.ts";

const Rows = styled("div")(({ theme }) => ({
  display: "grid",
  gap: 6,
  "& .line": {
    display: "grid",
    gridTemplateColumns: "auto 1fr 1fr 150px auto auto",
    alignItems: "center",
    gap: 8,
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

export function PropertyList({ schemas, onChange, grid }: PropertyListProps) {
  const properties = getSchemaProperties(edits.getOwner(schemas, grid));
  // A renamed row stays the same one.
  const [rowKeys] = useState(() => new RowKeys<string>());
  const keys = rowKeys.of(properties.map(([name]) => name));
  /** The key of the row that shows its details. */
  const [expanded, setExpanded] = useState<number>();
  return (
    <Rows>
      {properties.map(([name, property], position) => (
        <PropertyRow
          key={keys[position]}
          {...{ schemas, onChange, property }}
          address={{ name, grid }}
          isExpanded={keys[position] === expanded}
          onExpand={(isExpanded) => setExpanded(isExpanded ? keys[position] : undefined)}
        />
      ))}
      <Button startIcon={<PlusIcon size={16} />} onClick={() => onChange(edits.addProperty(schemas, grid))}>
        {grid === undefined ? "Add property" : "Add column"}
      </Button>
    </Rows>
  );
}

interface PropertyProps extends Omit<PropertyListProps, "grid"> {
  address: edits.PropertyAddress;
  property: JsonSchema;
}

function PropertyRow({
  isExpanded,
  onExpand,
  ...props
}: PropertyProps & { isExpanded: boolean; onExpand(isExpanded: boolean): void }) {
  const { schemas, onChange, address, property } = props;
  const { name, grid } = address;
  const [typedName, setTypedName] = useState<string>();
  const [problem, setProblem] = useState("");
  const rename = () => {
    const newName = typedName?.trim() ?? name;
    const renamed = newName === name ? undefined : edits.renameProperty(schemas, address, newName);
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
    <div>
      <div className="line">
        <IconButton
          aria-label={`Details of ${name}`}
          aria-expanded={isExpanded}
          onClick={() => onExpand(!isExpanded)}
        >
          <Caret size={14} />
        </IconButton>
        <Box onKeyDown={renameOnEnter}>
          <TextInput
            dense
            code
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
          onChange={(text) => onChange(edits.setKeyword(schemas, address, "title", text))}
        />
        <Choice
          dense
          aria-label={`Type of ${name}`}
          choices={types}
          value={type}
          onChange={(next) => onChange(edits.setType(schemas, address, next))}
        />
        <CheckInput
          label="Required"
          value={isRequired(edits.getOwner(schemas, grid), name)}
          onChange={(required) => onChange(edits.setRequired(schemas, address, required))}
        />
        <Tooltip title={`Remove ${name}`}>
          <IconButton onClick={() => onChange(edits.removeProperty(schemas, address))}>
            <TrashIcon size={16} />
          </IconButton>
        </Tooltip>
      </div>
      {problem && (
        <FormHelperText error role="alert">
          {problem}
        </FormHelperText>
      )}
      {isExpanded && <PropertyDetails key={type} {...props} />}
    </div>
  );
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
          value={typed ?? edits.getKeyword(property, keyword)}
          onChange={change}
          onBlur={() => isUsable(typed) && setTyped(undefined)}
        />
      )}
    </StackedField>
  );
}
