/** Made for one target and run once. The history plugin undoes edits of the document without these. */
export interface TableCommand {
  execute(): void;
  undo?(): void;
}
