declare module "@usebruno/schema" {
  /** Rejects what Bruno wouldn't import. */
  export const collectionSchema: { validate(collection: unknown): Promise<unknown> };
}
