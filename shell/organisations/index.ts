export { OrganisationBrowser } from "./organisation-browser.tsx";
