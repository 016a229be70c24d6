import { GlobalStyles } from "@mui/material";

interface PrintedAloneProps {
  /** The tag of what is printed. */
  shown: string;
  /** The tag of what is printed in its place while the page has it. */
  unless?: string;
}

/** On paper an element stands alone and in full, without the app around it. */
export const PrintedAlone = ({ shown, unless }: PrintedAloneProps) => (
  <GlobalStyles
    styles={`@media print {
  body:has(${shown})${unless ? `:not(:has(${unless}))` : ""} {
    height: auto;
    overflow: visible;

    & :has(${shown}) {
      all: unset !important;
      display: block !important;
      /* A dialog is only as wide as its content otherwise. */
      width: 100% !important;
    }

    & :not(:has(${shown}), ${shown}) {
      display: none !important;
    }
  }
}`}
  />
);
