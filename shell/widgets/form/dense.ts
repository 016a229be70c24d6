import { tokens } from "#shell/theme";

const { control } = tokens.height;

/** Fields that stand in a row of fields, such as the conditions of a filter. */
export const dense = {
  minHeight: control,
  height: control,
  "& .MuiOutlinedInput-input": { padding: "4px 10px", minHeight: 0, lineHeight: "20px" },
} as const;
