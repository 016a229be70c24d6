/** Why something that a model or a caller asks for can't be done. People read it. */
export class Problem extends Error {}
