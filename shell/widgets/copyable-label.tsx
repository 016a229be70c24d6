import { styled, Typography, type TypographyProps } from "@mui/material";
import { CopyButton } from "./copy-button.tsx";

const sizes = { normal: 24, small: 18, xsmall: 14 };

const Row = styled("div")({
  display: "flex",
  alignItems: "center",
  gap: 4,
  minWidth: 0,
  "& .copy": { visibility: "hidden" },
  "&:hover .copy, &:focus-within .copy, & .copy:has([data-copied=true])": { visibility: "visible" },
});

interface CopyableLabelProps {
  inName: string;
  /** The text to copy; without one there is no button. */
  inString: string;
  inSize?: keyof typeof sizes;
  inTitle?: string;
  outResult?(): void;
  textProps?: TypographyProps;
  noPadding?: boolean;
}

/** A label with a button that copies its text. The button shows under the pointer, and a moment after a copy. */
export function CopyableLabel({
  inName,
  inString,
  inSize = "normal",
  inTitle,
  outResult,
  textProps,
  noPadding = false,
}: CopyableLabelProps) {
  const size = sizes[inSize];
  return (
    <Row style={{ minHeight: size + 11, padding: noPadding ? 0 : "0 8px" }}>
      <Typography noWrap {...textProps}>
        {inName}
      </Typography>
      {inString && (
        <span className="copy">
          <CopyButton text={inString} name={inName} title={inTitle} size={size} onCopy={outResult} />
        </span>
      )}
    </Row>
  );
}
