import { newId } from "#base/id";

export interface EditorComment {
  id: string;
  content: string;
  /** Milliseconds since the epoch. */
  createdAt: number;
  updatedAt: number;
}

/** The comments' texts. They live in memory only and never enter the document. */
export class CommentManager {
  readonly #comments = new Map<string, EditorComment>();
  readonly #deleted = new Map<string, EditorComment>();

  /** @param id That of a marker which the document already has. */
  createComment(content: string, id: string = newId()): EditorComment {
    const now = Date.now();
    const comment = { id, content, createdAt: now, updatedAt: now };
    this.#comments.set(comment.id, comment);
    return comment;
  }

  getComment(id: string): EditorComment | undefined {
    return this.#comments.get(id);
  }

  updateComment(id: string, content: string): void {
    const comment = this.#comments.get(id);
    if (comment) this.#comments.set(id, { ...comment, content, updatedAt: Date.now() });
  }

  deleteComment(id: string): void {
    const comment = this.#comments.get(id);
    if (comment) this.#deleted.set(id, comment);
    this.#comments.delete(id);
  }

  /** Takes back a deletion, for a marker that undo has brought back. */
  restoreComment(id: string): void {
    const comment = this.#deleted.get(id);
    if (comment) this.#comments.set(id, comment);
    this.#deleted.delete(id);
  }

  /** In the order of creation. */
  getAllComments(): EditorComment[] {
    return [...this.#comments.values()];
  }
}
