/*
 * Lays out the list of perspectives beside the details of the selected one, and connects both to
 * the form. All values live in the form under names that settingName builds from a perspective and
 * a key; only the selection is local state. A perspective's keys are split by the control they
 * need: the switch in the list takes enabled, the table takes tabs, the credentials fields take
 * the encrypted text, and a generic row takes each of the rest.
 */
import { styled } from "@mui/material";
import { useState } from "react";
import type { PerspectiveTab } from "#shell/config";
import { useAppContext } from "#shell/context";
import { credentialsPlaces } from "#shell/credentials";
import { Message } from "#shell/signin";
import { tokens } from "#shell/theme";
import type { Form } from "#shell/widgets";
import { type ConfigValues, settingKeys, settingName } from "./config-values.ts";
import { CredentialsFields } from "./credentials-fields.tsx";
import { PerspectiveList } from "./perspective-list.tsx";
import { SettingRow } from "./setting-row.tsx";
import { perspectiveTitles } from "./setting-texts.ts";
import { TabTable } from "./tab-table.tsx";

/**
 * The data-changed selector matches the entries of the list as well, but those are flex boxes, on
 * which grid columns have no effect.
 */
const Columns = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "260px 1fr",
  flex: 1,
  minHeight: 0,
  "& .details": { overflow: "auto", padding: "12px 16px 24px" },
  "& h2": { ...theme.typography.h2, margin: "0 0 8px" },
  "& h2 code": { marginLeft: 8, fontWeight: 400, color: theme.vars.palette.faint },
  "& [data-changed]": { gridTemplateColumns: `230px minmax(0, ${tokens.width.field}px) minmax(0, 1fr)` },
  "& h3": { ...theme.typography.h3, margin: "16px 0 6px" },
}));

/** The perspectives at the left, and all that can be set for the selected one. */
export function PerspectiveSettings({ form }: { form: Form<ConfigValues> }) {
  const { values, original } = form;
  const order = values.order as string[];
  // Starts with the first perspective of the order. The details pane has this as its key, so
  // selecting another perspective mounts its controls anew, and text typed for one can't linger in
  // the control of the next.
  const [selected, setSelected] = useState(order[0] ?? "");
  const hasOrganization = useAppContext((appCtx) => appCtx.organizationId !== "");
  const titleOf = (perspective: string) => perspectiveTitles[perspective] ?? perspective;

  // At most one place is used for a perspective. Without one, place?.key is undefined, so the
  // filter below removes only enabled and tabs, and the credentials section is left out.
  const place = credentialsPlaces.find(({ perspective }) => perspective === selected);
  const own = settingKeys(values, selected).filter(
    (key) => key !== "enabled" && key !== "tabs" && key !== place?.key,
  );
  // The selected perspective needs a list under this name, even if it is empty, because its length
  // is read without a check. An empty list hides the section.
  const tabs = values[settingName(selected, "tabs")] as PerspectiveTab[];
  const credentials = place && settingName(selected, place.key);
  // An entry counts as changed when a changed name starts with the perspective and a dot. The dot
  // matters: view. matches view.tabs, but wouldn't match a name that starts with viewer.
  return (
    <Columns>
      <PerspectiveList
        order={order}
        titleOf={titleOf}
        isEnabled={(perspective) => values[settingName(perspective, "enabled")] === true}
        isChanged={(perspective) => form.changed.some((name) => name.startsWith(`${perspective}.`))}
        selected={selected}
        onSelect={setSelected}
        onEnable={(perspective, enabled) => {
          form.set(settingName(perspective, "enabled"), enabled);
          // Switching a perspective on or off selects it too, so its details are at hand.
          setSelected(perspective);
        }}
        onOrder={(changed) => form.set("order", changed)}
      />
      <div className="details" key={selected}>
        <h2>
          {titleOf(selected)}
          <code>{selected}</code>
        </h2>
        {selected === "admin" && !hasOrganization && (
          <Message
            kind="here"
            title="Admin needs an organization"
            text="Enter the organization ID in the login settings. Until then, Admin is hidden."
          />
        )}
        {tabs.length > 0 && (
          <section aria-label="Tabs">
            <h3>Tabs</h3>
            <TabTable
              tabs={tabs}
              original={original[settingName(selected, "tabs")] as PerspectiveTab[]}
              onChange={(changed) => form.set(settingName(selected, "tabs"), changed)}
            />
          </section>
        )}
        {own.length > 0 && (
          <section aria-label="Settings">
            <h3>Settings</h3>
            {own.map((key) => (
              <SettingRow key={key} form={form} perspective={selected} setting={key} />
            ))}
          </section>
        )}
        {place && credentials && (
          <section aria-label="Service credentials">
            <h3>Service credentials</h3>
            <CredentialsFields
              service={place.service}
              stored={String(values[credentials] ?? "")}
              original={String(original[credentials] ?? "")}
              onChange={(stored) => form.set(credentials, stored)}
            />
          </section>
        )}
      </div>
    </Columns>
  );
}
