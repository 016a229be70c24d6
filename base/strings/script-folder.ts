/** The folder of the built scripts, which has the string files in `locales/`. An embeddable's page lies elsewhere. */
export const scriptFolder = import.meta.url.replace(/[^/]*$/, "");
