interface Entry<Id> {
  id: Id;
  /** HTML. */
  name: string;
  checked: boolean;
}

/** The entries of one kind to which a search can be limited, such as courses. One checkbox selects all of them. */
export class CoreSearchFilterGroup<Id extends number | string> {
  entries: Entry<Id>[] = [];

  /** @param chosen Ids of the selected entries; undefined when all are selected. */
  constructor(
    private readonly chosen: Id[] | undefined,
    private readonly isHidden = false,
  ) {}

  get allChecked(): boolean {
    return this.entries.every(({ checked }) => checked);
  }

  get isMixed(): boolean {
    return !this.allChecked && this.entries.some(({ checked }) => checked);
  }

  /** The ids for the filter. Entries that the user can't see keep their state. */
  get ids(): Id[] | undefined {
    if (this.isHidden || !this.entries.length) return this.chosen;
    return this.allChecked ? undefined : this.entries.filter(({ checked }) => checked).map(({ id }) => id);
  }

  setEntries(entries: { id: Id; name: string }[]): void {
    // read now, as the user may have changed the selection while the entries were loading
    const ids = this.entries.length ? this.ids : this.chosen;
    this.entries = entries.map((entry) => ({ ...entry, checked: ids?.includes(entry.id) ?? true }));
  }

  checkAll(checked: boolean): void {
    this.entries.forEach((entry) => (entry.checked = checked));
  }
}
