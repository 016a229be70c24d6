export { default } from "./organisation-browser.tsx";
