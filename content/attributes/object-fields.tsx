import { Skeleton, styled } from "@mui/material";
import { tokens } from "#shell/theme";
import { LoadStatus } from "#shell/widgets";
import { AddTrait } from "./add-trait.tsx";
import { FieldRow } from "./field-row.tsx";
import type { TraitEntry } from "./object-model.ts";
import { TraitSection } from "./trait-section.tsx";
import type { ObjectForm } from "./use-object-form.ts";

const Fields = styled("div")({
  "&[data-stacked=true]": {
    display: "grid",
    gridTemplateColumns: "repeat(auto-fill, minmax(260px, 1fr))",
    gap: "12px 16px",
    alignItems: "start",
  },
});

const Heading = styled("h3")(({ theme }) => ({
  ...theme.typography.h3,
  display: "flex",
  alignItems: "baseline",
  gap: 8,
  margin: "12px 0 6px",
  "& code": { fontWeight: 400, color: theme.vars.palette.soft },
}));

interface ObjectFieldsProps {
  form: ObjectForm;
  /** Labels stand on top and fields beside each other, as in dialogs. */
  stacked?: boolean;
}

/** All fields of an object: its own, the attributes of its type, and its traits. */
export function ObjectFields({ form, stacked = false }: ObjectFieldsProps) {
  const keys = [...form.model.keys()];
  const rootOf = (key: string) => form.model.get(key)?.path;
  const draw = (shown: readonly string[]) => (
    <Fields data-stacked={stacked}>
      {shown.map((key) => (
        <FieldRow key={key} form={form} name={key} stacked={stacked} />
      ))}
    </Fields>
  );
  const keysOf = ({ definition, name }: TraitEntry) =>
    keys.filter((key) => {
      const [root, ofDefinition, ofName] = rootOf(key) ?? [];
      return root === "traits" && ofDefinition === definition && ofName === name;
    });
  const attributes = keys.filter((key) => rootOf(key)?.[0] === "properties");
  return (
    <>
      {draw(keys.filter((key) => rootOf(key)?.length === 1))}
      {attributes.length > 0 && (
        <Heading>
          Attributes <code>{form.type}</code>
        </Heading>
      )}
      {draw(attributes)}
      {form.failedLoad && <LoadStatus load={form.failedLoad} name="attributes" />}
      {!form.isReady && !form.failedLoad && (
        <Skeleton
          role="progressbar"
          aria-label="Loading attributes"
          height={tokens.height.listRow}
          width="60%"
        />
      )}
      {form.traits.map((trait) => {
        const shown = keysOf(trait);
        return (
          <TraitSection
            key={`${trait.definition} ${trait.name}`}
            trait={trait}
            count={shown.length}
            hasErrors={shown.some((key) => form.errors.has(key))}
            onRemove={() => form.removeTrait(trait)}
          >
            {draw(shown)}
          </TraitSection>
        );
      })}
      <AddTrait form={form} />
    </>
  );
}
