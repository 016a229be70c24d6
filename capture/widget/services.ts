/** The client library's page-wide services, as the widget uses them. */
import {
  type KeyDef,
  LanguageService,
  LogService,
  ShortcutService,
  serviceInjector,
  ZRModel,
} from "#capture/library";
import english from "#locales/pxw.en.json";

export const log = serviceInjector.get(LogService);
export const language = serviceInjector.get(LanguageService);
export const model = serviceInjector.get(ZRModel);

language.register(
  "pxw",
  english,
  import.meta.glob<object>(["../../locales/pxw.*.json", "!**/*.en.json"], { import: "default" }),
);

/** A text of the widget's own language pack. */
export const text = (key: keyof typeof english, ...args: unknown[]) => language.get(`pxw:${key}`, ...args);

export const libraryText = (key: string, ...args: unknown[]) => language.get(`zrlib:${key}`, ...args);

/** Key definitions for actions that are named after shortcuts of the library's table. */
export const namedKeyMap = (actions: Record<string, () => unknown>): KeyDef[] =>
  Object.entries(actions).flatMap(([name, action]) => {
    const shortcut = serviceInjector.get(ShortcutService).getShortCutByName(name);
    return shortcut ? [{ keyDesc: shortcut.keyDesc, actionDownCommand: () => action() !== false }] : [];
  });
