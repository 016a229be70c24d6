import { Button, Checkbox, FormControlLabel, styled } from "@mui/material";
import { useEffect, useRef, useState } from "react";
import { withStorage } from "#base/storage";
import { tokens } from "#shell/theme";

const key = "lib-hideModelerWarning";

const Banner = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 24,
  flex: "none",
  margin: "0 12px 8px",
  padding: "10px 16px",
  borderRadius: tokens.radius.panel,
  background: theme.vars.palette.amber,
  "& p": { flex: 1, margin: 0 },
  "& label": { flex: "none", margin: 0, whiteSpace: "nowrap" },
  "& .MuiButton-root": { background: "none", borderColor: `${theme.vars.palette.ink} !important` },
}));

/** Shown above a modeler until it is closed, or never when the user chose so. */
export function ModelerWarningBanner({ outClosing }: { outClosing?(): void }) {
  const [open, setOpen] = useState(() => localStorage.getItem(key) !== "true");
  const [never, setNever] = useState(false);
  const choice = useRef(never);
  choice.current = never;

  // A banner that goes away with its modeler keeps the choice as well.
  useEffect(() => {
    if (!open) return;
    return () => withStorage((storage) => storage.setItem(key, String(choice.current)));
  }, [open]);

  if (!open) return null;
  return (
    <Banner role="note">
      <p>
        <strong>Warning: </strong>
        although the API provides endpoints to model all aspects of the application (namespaces, types,
        traits, workflows, decision models, diagrams, forms, etc.), we strongly suggest to use the provided
        VSCode extensions to configure these. Through VSCode extensions you will have control over ALM
        (application lifecycle management) and can easily monitor deployments, use source control, redeploy in
        different environments, etc. Once you modify a model deployed through ALM using an external designer,
        you might encounter errors when redeploying the same application.
      </p>
      <FormControlLabel
        label="Never show warning again"
        control={<Checkbox checked={never} onChange={({ target }) => setNever(target.checked)} />}
      />
      <Button
        onClick={({ currentTarget }) => {
          // The button goes away with the focus, so the name of the open model takes it.
          currentTarget.closest("[data-region=screen]")?.querySelector("h1")?.focus();
          setOpen(false);
          outClosing?.();
        }}
      >
        Close
      </Button>
    </Banner>
  );
}
