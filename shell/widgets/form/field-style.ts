import { tokens } from "#shell/theme";

const { control } = tokens.height;

/** Fields that share a row, such as the conditions of a filter. */
const denseStyle = {
  minHeight: control,
  height: control,
  "& .MuiOutlinedInput-input": { padding: "4px 10px", minHeight: 0, lineHeight: "20px" },
};

const codeStyle = { fontFamily: tokens.font.code, fontSize: tokens.type.code.size };

interface FieldStyleOptions {
  dense?: boolean;
  code?: boolean;
  /** As tall as its text. */
  hasLines?: boolean;
}

export const fieldStyle = ({ dense = false, code = false, hasLines = false }: FieldStyleOptions) => ({
  ...(dense && denseStyle),
  ...(hasLines && { height: "auto" }),
  ...(code && codeStyle),
});
