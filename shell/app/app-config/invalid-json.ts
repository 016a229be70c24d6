/** The value of a field whose text isn't valid JSON, which the form refuses to save. */
export class InvalidJson {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}
