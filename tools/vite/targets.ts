/** What the pages are built for. */
export const targets = {
  target: "es2023",
  // The oldest browsers that know `:dir()`. For older ones it would become a list of languages.
  cssTarget: ["chrome120", "edge120", "firefox121", "safari16.4"],
};
