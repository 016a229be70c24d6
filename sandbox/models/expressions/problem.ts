/** An expected failure of a model or request. Its message is shown to the user. */
export class Problem extends Error {}
