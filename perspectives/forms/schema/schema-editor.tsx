import { Box, Button, FormHelperText, Typography } from "@mui/material";
import { useState } from "react";
import { CodeEditor } from "#shell/json";
import { tokens } from "#shell/theme";
import { PropertyList } from "./property-list.tsx";
import { getNamesWithoutField, parseSchemas, type Schemas } from "./schema-edits.ts";

interface SchemaEditorProps {
  value: Schemas;
  onChange(value: Schemas): void;
  /** False while the JSON text holds no usable schema; `value` is then the last one that it held. */
  onValidity(isValid: boolean): void;
  /** Takes back all edits; set while there are some. */
  onDiscard?(): void;
}

/** Edits a form's schema with its additional schemas, as a list of properties or as JSON text. */
export function SchemaEditor({ value, onChange, onValidity, onDiscard }: SchemaEditorProps) {
  const { schema, additionalSchemas, drawnPaths = [] } = value;
  const [text, setText] = useState<string>();
  const [problem, setProblem] = useState("");
  const withoutField = getNamesWithoutField(value);
  const type = (typed: string) => {
    const parsed = parseSchemas(typed, drawnPaths);
    setText(typed);
    setProblem(parsed.ok ? "" : parsed.reason);
    onValidity(parsed.ok);
    if (parsed.ok) onChange({ ...value, ...parsed.data });
  };
  return (
    <Box sx={{ display: "grid", gridTemplateColumns: "minmax(0, 1fr)", gap: 2, maxWidth: 960 }}>
      <Box sx={{ display: "flex", alignItems: "center", gap: 2 }}>
        <Typography variant="h3" sx={{ flex: 1 }}>
          Properties
        </Typography>
        {onDiscard && (
          <Button
            variant="text"
            onClick={() => {
              setText(undefined);
              setProblem("");
              onDiscard();
            }}
          >
            Discard changes
          </Button>
        )}
        <Button
          variant="text"
          disabled={problem !== ""}
          onClick={() =>
            setText(text === undefined ? JSON.stringify({ schema, additionalSchemas }, null, 2) : undefined)
          }
        >
          {text === undefined ? "Edit as JSON" : "Edit as list"}
        </Button>
      </Box>
      {problem && (
        <FormHelperText error role="alert">
          {problem}
        </FormHelperText>
      )}
      {withoutField.length > 0 && (
        <Typography role="status" sx={{ color: "soft" }}>
          These properties get no field: {withoutField.join(", ")}. Give each of their values a property of
          its own.
        </Typography>
      )}
      {drawnPaths.length > 0 && (
        <Typography sx={{ color: "soft" }}>Fields that were drawn in Design are edited there.</Typography>
      )}
      {text === undefined ? (
        <PropertyList schemas={value} onChange={onChange} />
      ) : (
        <Box
          sx={{
            maxHeight: "56vh",
            py: 2,
            overflow: "auto",
            border: 1,
            borderColor: "edge",
            borderRadius: `${tokens.radius.control}px`,
          }}
        >
          <CodeEditor isJson label="Schema JSON" value={text} onChange={type} />
        </Box>
      )}
    </Box>
  );
}
