/*
 * Lets a user edit the app's configuration, either setting by setting or as one JSON text, and
 * store it for this browser or for the whole subscription. Both views work on one form: the
 * settings are separate values, and a typed text lies over them as `document` until the user
 * returns to the settings, when it is split up into them. Both ways of saving go through
 * `storeWith`, which turns the values into a configuration and merges it with what others have
 * stored meanwhile. Applying to the subscription and deleting its configuration each ask for
 * confirmation first.
 */
import { Alert, Button, IconButton, styled, ToggleButton, ToggleButtonGroup, Tooltip } from "@mui/material";
import { TrashIcon, XIcon } from "@phosphor-icons/react";
import { useMemo, useState } from "react";
import { isSameJson } from "#base/json";
import { type AppConfig, hasOpenableTab, usablePerspectives } from "#shell/config";
import { useAppContext } from "#shell/context";
import { useNavigation } from "#shell/perspective";
import { deleteSubscriptionConfig, saveSessionConfig, saveSubscriptionConfig, useStart } from "#shell/start";
import { tokens } from "#shell/theme";
import { ConfirmationDialog, confirmOverwrite, mergeEdits, SaveBar, useForm } from "#shell/widgets";
import {
  type ConfigValues,
  checkDocument,
  checkSetting,
  joinTabs,
  listChanges,
  splitTabs,
  toConfig,
  toValues,
} from "./config-values.ts";
import { JsonText } from "./json-field.tsx";
import { PerspectiveSettings } from "./perspective-settings.tsx";
import { settingTexts } from "./setting-texts.ts";

/**
 * The zero minimums let the flex children shrink below the size of their content. Without them, a
 * long JSON text would stretch the screen instead of scrolling within its own area.
 */
const Screen = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  "& .bar": {
    display: "flex",
    alignItems: "center",
    gap: 8,
    height: tokens.height.bar,
    flex: "none",
    padding: "0 8px 0 16px",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& h1": { ...theme.typography.h2, margin: 0 },
  "& .source": { flex: 1, minWidth: 0, color: theme.vars.palette.soft },
  "& .MuiToggleButtonGroup-root": { width: 130 },
  "& .json": { flex: 1, minHeight: 0, overflow: "auto", padding: "8px 0" },
}));

const sources = {
  defaults: "Using the app's defaults.",
  installation: "Using the installation's app.config.json.",
  browser: "Using this browser's configuration.",
  subscription: "Using the subscription's configuration.",
};

/** Warns of a configuration that leaves the app, or a perspective, without a screen. */
function DisabledAll({ config }: { config: AppConfig }) {
  const perspectives = useNavigation((navigation) => navigation.perspectives);
  const usable = usablePerspectives(config);
  // A perspective that is disabled anyway isn't reported for its tabs. With none usable this list
  // is empty as well, so that case needs the separate check of `usable` below.
  const blank = perspectives.filter(({ id }) => usable.includes(id) && !hasOpenableTab(config, id));
  if (usable.length > 0 && blank.length === 0) return null;
  return (
    <Alert severity="warning">
      {usable.length === 0
        ? "All perspectives are disabled."
        : `All tabs are disabled or hidden in ${blank.map(({ title }) => title).join(", ")}.`}
    </Alert>
  );
}

/** Edits the configuration, for this browser or for the whole subscription. */
export default function AppConfigScreen({ onClose }: { onClose(): void }) {
  const { config, baseConfig, tenantId } = useAppContext();
  const { configSource, subscriptionFileId } = useStart();
  // One state for both dialogs, so they can't be open at the same time.
  const [asked, setAsked] = useState<"apply" | "delete" | null>(null);
  // `toValues` builds new objects with each call. The memo keeps them the same between renders,
  // which `fields` relies on, as it has `original` as a dependency.
  const original = useMemo(() => toValues(config), [config]);
  // One field for each setting that the configuration has. The label is looked up by the part
  // after the last dot, so "library.tabs" uses the text of "tabs"; a setting without a text shows
  // its full name.
  const fields = useMemo(
    () => ({
      ...Object.fromEntries(
        Object.keys(original).map((name) => [
          name,
          {
            label: settingTexts[name.replace(/^.*\./, "")]?.label ?? name,
            check: (value: unknown) => checkSetting(name, value, baseConfig),
          },
        ]),
      ),
      document: { label: "JSON", check: (value: unknown) => checkDocument(value, baseConfig) },
    }),
    [original, baseConfig],
  );
  const form = useForm<ConfigValues>(original, fields);
  // `settings` is what the form holds beneath a typed text. Use it to see the values without the
  // text, and `form.values` to let the text win.
  const { document, ...settings } = form.values;
  const [view, setView] = useState<"settings" | "json">("settings");

  const changeDocument = (typed: unknown) => {
    // A text that says the same as the settings is dropped, so typing something and taking it back
    // leaves no change behind.
    const isSame = isSameJson(typed, toConfig(settings, baseConfig));
    form.set("document", isSame ? undefined : typed);
  };
  const showSettings = () => {
    // With a faulty text the view stays on JSON, since its contents couldn't be spread over the
    // settings. Without a typed text the check finds nothing and the switch goes ahead.
    if (checkDocument(document, baseConfig)) return form.leave("document");
    const typed = toValues(toConfig(form.values, baseConfig));
    // Names from both sides are needed: a setting that the text no longer has gets `undefined`,
    // which `settingKeys` skips. Going through the typed names alone would leave its old value in
    // force.
    for (const name of new Set([...Object.keys(settings), ...Object.keys(typed)]))
      form.set(name, typed[name]);
    // Comes after the settings are filled. Left in place, the text would keep overriding them, and
    // later edits in this view would have no effect.
    form.set("document", undefined);
    setView("settings");
  };

  /** Stores the entries with what has been changed elsewhere since this page has read the configuration. */
  const storeWith =
    (store: typeof saveSubscriptionConfig, name: string) =>
    (values: ConfigValues, signal?: AbortSignal): Promise<boolean> => {
      const own = toConfig(values, baseConfig);
      // `read` is the configuration as this page first saw it, or null if it couldn't be read. It
      // is the common ground that tells one's own edits from those of others.
      const combine = async (latest: AppConfig, read: AppConfig | null) => {
        // Each tab becomes an entry of its own, so two people who change different tabs don't
        // contest the whole list.
        const split = (config: AppConfig) => splitTabs(toValues(config));
        const edited = split(own);
        const theirs = split(latest);
        const merged = mergeEdits(read && split(read), edited, theirs);
        const rows = merged.contested.map((name) => ({
          label: name,
          theirs: theirs[name],
          own: edited[name],
        }));
        const unread = read ? undefined : "This page has started without the stored settings.";
        // Asks only if both sides have changed the same entry. Whoever declines gets null in place
        // of a merged configuration.
        const mayStore = rows.length === 0 || (await confirmOverwrite(name, rows, unread));
        return mayStore ? toConfig(joinTabs(merged.values), baseConfig) : null;
      };
      return store(own, combine, signal);
    };
  const apply = (signal: AbortSignal) =>
    form.submit((values) => storeWith(saveSubscriptionConfig, "the subscription's settings")(values, signal));

  // The save bar gets its changes from `listChanges` and not from the form, so an edit counts the
  // same in either view. The warning in the first dialog is built only while that dialog is asked
  // for, which spares a conversion on each render. An aborted signal reports the apply as not
  // done.
  return (
    <Screen>
      <div className="bar">
        <h1>App Config</h1>
        <span className="source">
          {sources[configSource]}{" "}
          {!subscriptionFileId
            ? `What you save counts in this browser, for ${tenantId}.`
            : configSource === "browser" &&
              "The subscription's configuration applies again at the next start."}
        </span>
        <ToggleButtonGroup exclusive aria-label="View" value={view}>
          <ToggleButton value="settings" onClick={showSettings}>
            Settings
          </ToggleButton>
          <ToggleButton value="json" onClick={() => setView("json")}>
            JSON
          </ToggleButton>
        </ToggleButtonGroup>
        {subscriptionFileId && (
          <Tooltip title="Delete the subscription's configuration">
            <IconButton
              aria-label="Delete the subscription's configuration"
              onClick={() => setAsked("delete")}
            >
              <TrashIcon size={16} />
            </IconButton>
          </Tooltip>
        )}
        <Button onClick={() => setAsked("apply")}>Apply to current subscription</Button>
        <IconButton aria-label="Close" onClick={onClose}>
          <XIcon size={16} />
        </IconButton>
      </div>
      {view === "settings" ? (
        <PerspectiveSettings form={form} />
      ) : (
        <div className="json">
          <JsonText
            label="Configuration"
            value={document ?? toConfig(settings, baseConfig)}
            original={toConfig(original, baseConfig)}
            onChange={changeDocument}
          />
        </div>
      )}
      <SaveBar
        form={{ ...form, changed: listChanges(original, form.values, baseConfig) }}
        onSave={storeWith(saveSessionConfig, "this browser's settings")}
      />
      <ConfirmationDialog
        dialogOpen={asked === "apply"}
        onDialogClose={() => setAsked(null)}
        callbackFunction={(done, signal) => void apply(signal).then(() => done(!signal.aborted))}
        title="Apply to current subscription"
        buttonCaption="Apply"
      >
        <p>Everyone who uses the subscription gets this configuration at their next start.</p>
        {asked === "apply" && <DisabledAll config={toConfig(form.values, baseConfig)} />}
      </ConfirmationDialog>
      <ConfirmationDialog
        danger
        dialogOpen={asked === "delete"}
        onDialogClose={() => setAsked(null)}
        callbackFunction={(done, signal) => void deleteSubscriptionConfig(signal).then(done)}
        title="Delete the subscription's configuration"
        buttonCaption="Delete"
      >
        Are you sure you want to delete the configuration that the subscription's users share? All its
        versions are deleted.
      </ConfirmationDialog>
    </Screen>
  );
}
