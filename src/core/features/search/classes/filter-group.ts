interface Entry<Id> {
  id: Id;
  /** HTML. */
  name: string;
  checked: boolean;
}

/** Some of the things that a search can be narrowed to, with one box for all of them. */
export class CoreSearchFilterGroup<Id extends number | string> {
  entries: Entry<Id>[] = [];

  /** @param chosen The ids of those to search in; all when there are none. */
  constructor(private readonly chosen: Id[] | undefined, private readonly isHidden = false) {}

  get allChecked(): boolean {
    return this.entries.every(({ checked }) => checked);
  }

  get isMixed(): boolean {
    return !this.allChecked && this.entries.some(({ checked }) => checked);
  }

  /** What the filters have to say. What the user can't see stays as it was. */
  get ids(): Id[] | undefined {
    if (this.isHidden || !this.entries.length) return this.chosen;
    return this.allChecked ? undefined : this.entries.filter(({ checked }) => checked).map(({ id }) => id);
  }

  setEntries(entries: { id: Id; name: string }[]): void {
    const ids = this.entries.length ? this.ids : this.chosen; // what the user has changed meanwhile holds
    this.entries = entries.map((entry) => ({ ...entry, checked: ids?.includes(entry.id) ?? true }));
  }

  checkAll(checked: boolean): void {
    this.entries.forEach((entry) => entry.checked = checked);
  }
}
