/** The organization browser is a window of its own, in which developers find the settings that they need here. */
export const openOrganisationBrowser = (): void => {
  window.open("/?action=orgSelect", "organizationBrowser", "width=900,height=800");
};
