import { OutlinedInput, styled } from "@mui/material";
import { tokens } from "#shell/theme";
import { Choice } from "#shell/widgets";
import { type Draft, originOf } from "./draft.ts";
import type { Edits } from "./edits.ts";

const methods = ["get", "post", "put", "patch", "delete", "head"].map((method) => ({
  val: method,
  label: method.toUpperCase(),
}));

const Fields = styled("div")(({ theme }) => ({
  display: "flex",
  gap: 8,
  padding: "10px 16px 6px",
  "& .MuiInputBase-root": { fontFamily: tokens.font.code, fontSize: tokens.type.code.size },
  "& .method": { flex: "none", width: 96 },
  "& .method .MuiInputBase-root": { fontWeight: 500 },
  // If both don't fit in one line, the host wraps above the path and is scrolled out of view.
  "& .address": {
    flex: 1,
    minWidth: 0,
    flexWrap: "wrap",
    alignContent: "flex-end",
    height: tokens.height.controlInForm,
    overflow: "clip",
  },
  "& .address input": { flexGrow: 1, minWidth: 0, padding: "6px 10px 6px 0" },
  "& .origin": {
    lineHeight: `${tokens.height.controlInForm}px`,
    paddingRight: 6,
    color: theme.vars.palette.faint,
  },
  "& [data-changed=true] fieldset": { borderColor: theme.vars.palette.carried, borderWidth: 2 },
}));

/** Method and address of a call. A whole address takes the place of the host too. */
export function AddressFields({ edits, recorded }: { edits: Edits<Draft>; recorded: Draft }) {
  const draft = edits.value;
  const origin = originOf(draft);
  return (
    <Fields>
      <div className="method" data-changed={draft.method !== recorded.method}>
        <Choice
          aria-label="Method"
          value={draft.method}
          choices={methods}
          onChange={(method) => edits.change({ ...draft, method }, "method")}
        />
      </div>
      <OutlinedInput
        className="address"
        title={origin + draft.address}
        value={draft.address}
        data-changed={draft.address !== recorded.address}
        onChange={({ target }) => edits.change({ ...draft, address: target.value }, "address")}
        startAdornment={<span className="origin">{origin}</span>}
        inputProps={{
          "aria-label": "Address",
          spellCheck: false,
          autoComplete: "off",
          style: { width: `${draft.address.length + 2}ch` },
        }}
      />
    </Fields>
  );
}
