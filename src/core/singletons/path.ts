/** Helpers on paths. */
export class CorePath {
  /** Joins two paths with exactly one slash between them. */
  static concatenatePaths(left: string, right: string): string {
    if (!left || !right) return left || right;
    return `${left.replace(/\/$/, '')}/${right.replace(/^\//, '')}`;
  }
}
