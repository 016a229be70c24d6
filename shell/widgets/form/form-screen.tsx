import { styled } from "@mui/material";

/** Stacked fields as a screen or a panel of their own: one column that scrolls. Class "buttons" makes a row. */
export const FormScreen = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "minmax(0, 760px)",
  alignContent: "start",
  gap: 12,
  flex: 1,
  minWidth: 0,
  padding: "16px 20px 24px",
  overflow: "auto",
  "& h2": { ...theme.typography.h3, margin: "4px 0 0" },
  "& .hint": { margin: 0, color: theme.vars.palette.soft },
  "& .buttons": { display: "flex", flexWrap: "wrap", alignItems: "center", gap: 8 },
}));
