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

  createComment(content: string): EditorComment {
    const now = Date.now();
    const comment = { id: newId(), content, createdAt: now, updatedAt: now };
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
    this.#comments.delete(id);
  }

  /** In the order of creation. */
  getAllComments(): EditorComment[] {
    return [...this.#comments.values()];
  }
}
