/**
 * The tabs in the order in which they were selected. Going back leads through them, and at last to the tab that was
 * selected first.
 */
export class CoreTabsHistory {
  first?: string;
  private selected: string[] = [];

  add(tab: string): void {
    this.selected.push(tab);
  }

  /**
   * Goes one step back from the selected tab. Answers the tab to select now, or nothing when there is no earlier one.
   */
  goBack(current?: string): string | undefined {
    const previous = this.selected.at(-2);
    if (previous !== undefined) {
      this.selected = this.selected.filter((tab) => tab !== current && tab !== previous);
      return previous;
    }
    if (!this.first || this.first === current) return undefined;
    this.selected = [];
    return this.first;
  }
}
