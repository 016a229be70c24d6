/** Puts the settings into the page, where they can't end the script element that holds them. */
export function withSettings(page: string, settings: Record<string, string>): string {
  const json = JSON.stringify(settings).replace(/</g, "\\u003c");
  return page.replace(
    "<!--settings-->",
    () => `<script type="application/json" id="lumetry-settings">${json}</script>`,
  );
}
