import { Button, styled } from "@mui/material";
import { GearSixIcon } from "@phosphor-icons/react";

const Middle = styled("div")(({ theme }) => ({
  display: "grid",
  placeContent: "center",
  justifyItems: "center",
  gap: 12,
  flex: 1,
  textAlign: "center",
  "& h1": { ...theme.typography.h2, margin: 0 },
}));

/** In place of a screen that the configuration leaves out. */
export const NothingEnabled = ({ title, onConfig }: { title: string; onConfig?(): void }) => (
  <Middle>
    <h1>{title}</h1>
    {onConfig && (
      <Button startIcon={<GearSixIcon size={16} />} onClick={onConfig}>
        App Config
      </Button>
    )}
  </Middle>
);
