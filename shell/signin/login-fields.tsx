import { styled, ToggleButton, ToggleButtonGroup } from "@mui/material";
import { type LoginSettings, regions } from "#shell/settings";
import { tokens } from "#shell/theme";
import { StackedField } from "#shell/widgets";
import { BaseUrlPicker } from "./base-url-picker.tsx";
import { Field } from "./field.tsx";
import type { LoginDraft } from "./login-draft.ts";

const Grid = styled("div")({
  display: "grid",
  gridTemplateColumns: "1fr 1fr",
  gap: 16,
  alignItems: "start",
  "& > :first-of-type": { gridColumn: "1 / -1" },
  "& .MuiToggleButton-root": { height: tokens.height.controlInForm, fontWeight: 400 },
  "& .MuiToggleButton-root.Mui-selected": { fontWeight: 500 },
  [`@media (width < ${tokens.oneColumnBelow}px)`]: { gridTemplateColumns: "minmax(0, 1fr)" },
});

const texts: [field: keyof LoginSettings, label: string, code: boolean][] = [
  ["tenantId", "Tenant ID", true],
  ["clientId", "Client ID", true],
  ["userName", "User name", false],
  ["partitionId", "Partition ID", true],
  ["organizationId", "Organization ID", true],
  ["applicationId", "Application ID", true],
  ["authenticatorId", "Authenticator ID", true],
  ["authenticatorName", "Authenticator name", false],
];

const modes = [
  ["loginMode", "Login mode", { popup: "Popup", redirect: "Redirect" }],
  ["storageMode", "Storage mode", { local: "Local", session: "Session" }],
] as const;

export function LoginFields({ draft: { settings, errors, change } }: { draft: LoginDraft }) {
  return (
    <Grid>
      <BaseUrlPicker
        title="Base URL"
        value={settings.baseUrl}
        setValue={(baseUrl) => change({ baseUrl })}
        options={regions}
        optValue="base_url"
        optDetail="region"
        error={errors.baseUrl}
      />
      {texts.map(([field, label, code]) => (
        <Field
          key={field}
          label={label}
          code={code}
          value={settings[field]}
          error={errors[field]}
          spellCheck={false}
          onChange={(value) => change({ [field]: value })}
        />
      ))}
      {modes.map(([field, label, choices]) => (
        <StackedField key={field} label={label}>
          {({ id }) => (
            <ToggleButtonGroup
              id={id}
              exclusive
              aria-label={label}
              value={settings[field]}
              onChange={(_event, value) => value && change({ [field]: value })}
            >
              {Object.entries(choices).map(([value, text]) => (
                <ToggleButton key={value} value={value}>
                  {text}
                </ToggleButton>
              ))}
            </ToggleButtonGroup>
          )}
        </StackedField>
      ))}
    </Grid>
  );
}
