import { Button, ButtonBase, styled } from "@mui/material";
import { CaretDownIcon, CaretRightIcon } from "@phosphor-icons/react";
import { type ReactNode, useState } from "react";
import { tokens } from "#shell/theme";
import type { TraitEntry } from "./object-model.ts";

const Section = styled("section")(({ theme }) => ({
  "& h3": {
    ...theme.typography.body1,
    display: "flex",
    alignItems: "center",
    gap: 8,
    margin: "8px 0 4px",
    minHeight: tokens.height.control,
  },
  "& h3 > button:first-of-type": {
    ...theme.typography.body1,
    gap: 8,
    justifyContent: "flex-start",
    flex: 1,
    minWidth: 0,
  },
  "& b": { fontWeight: 600 },
  "& .note": { ...theme.typography.caption, color: theme.vars.palette.soft },
}));

interface TraitSectionProps {
  trait: TraitEntry;
  /** How many attributes it has. */
  count: number;
  /** Keeps the section open. */
  hasErrors: boolean;
  onRemove(): void;
  children: ReactNode;
}

/** A trait instance in a form. Those that the type requires are open at first, and so are new ones. */
export function TraitSection({ trait, count, hasErrors, onRemove, children }: TraitSectionProps) {
  const { definition, name, noDelete, isNew } = trait;
  const [chosen, setChosen] = useState<boolean | null>(null);
  const open = hasErrors || (chosen ?? (noDelete || isNew));
  const Caret = open ? CaretDownIcon : CaretRightIcon;
  return (
    <Section>
      <h3>
        <ButtonBase aria-expanded={open} onClick={() => setChosen(!open)}>
          <Caret size={12} weight="fill" />
          <b>Trait</b>
          <code>
            {definition} / {name}
          </code>
          {!open && (
            <span className="note">
              {count} {count === 1 ? "attribute" : "attributes"}
            </span>
          )}
        </ButtonBase>
        {noDelete ? (
          <span className="note">Required by the type</span>
        ) : (
          <Button variant="text" aria-label={`Remove trait ${definition} / ${name}`} onClick={onRemove}>
            Remove trait
          </Button>
        )}
      </h3>
      {open && children}
    </Section>
  );
}
