/** Stands in for a value whose text is no JSON yet, so that a form knows what it must not save. */
export class InvalidJson {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}
