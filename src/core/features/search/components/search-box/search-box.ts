import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
} from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { CoreSearchHistory } from '../../services/search-history';
import type { CoreSearchHistoryDBRecord } from '../../types';

/** A search field that offers the texts of earlier searches. */
@Component({
  selector: 'core-search-box',
  templateUrl: './search-box.html',
  styleUrl: './search-box.scss',
  standalone: false,
})
export class CoreSearchBoxComponent implements OnChanges, OnInit, OnDestroy {
  /** Label of the search button. */
  @Input() searchLabel?: string;
  @Input() placeholder?: string;
  @Input() autocorrect: string = 'on';
  @Input({ transform: isOn }) spellcheck = true;
  @Input({ transform: isOn }) autoFocus = false;
  /** The smallest number of characters in a search text. */
  @Input() lengthCheck = 3;
  @Input({ transform: isOn }) showClear = true;
  @Input({ transform: isOn }) disabled = false;
  /** The first text of the field. When it changes, the field gets the new text. */
  @Input() initialSearch = '';
  /** Name under which earlier searches are stored. Without it, they are not. */
  @Input() searchArea = '';

  @Output() readonly onSubmit = new EventEmitter<string>();
  @Output() readonly onClear = new EventEmitter<void>();

  searchText = '';
  /** The text of the last search. */
  searched = '';
  history: CoreSearchHistoryDBRecord[] = [];
  historyShown = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private form?: HTMLFormElement | null;

  ngOnChanges({ initialSearch }: SimpleChanges): void {
    if (initialSearch) this.searchText = this.initialSearch;
  }

  ngOnInit(): void {
    this.searchLabel ||= Translate.instant('core.search');
    this.placeholder ||= Translate.instant('core.search');
    void this.loadHistory();
  }

  ngOnDestroy(): void {
    this.form?.removeEventListener('focusout', this.onFocusOut);
  }

  submitForm(event?: Event): void {
    event?.preventDefault();
    event?.stopPropagation();
    const { searchText } = this;
    if (searchText.length < this.lengthCheck) return;

    if (this.searchArea) void this.saveSearch(this.searchArea, searchText.toLowerCase());
    CoreForms.triggerFormSubmittedEvent(this.element.querySelector('form'), false, CoreSites.getCurrentSiteId());
    // Makes room for the results. A closing dialog would return the focus to the field, also where a real keyboard keeps
    // it, and open the earlier searches.
    this.element.querySelector('input')?.blur();
    this.historyShown = false;
    this.searched = searchText;
    this.onSubmit.emit(searchText);
  }

  historyClicked(text: string): void {
    if (text === this.searched) return;
    this.searchText = text;
    this.submitForm();
  }

  clearForm(): void {
    this.searched = this.searchText = '';
    this.onClear.emit();
  }

  focusField(): void {
    this.historyShown = true;
    if (this.form) return;
    this.form = this.element.querySelector('form');
    this.form?.addEventListener('focusout', this.onFocusOut);
  }

  private readonly onFocusOut = async (): Promise<void> => {
    // after this, it is known which element gets the focus
    await CoreUtils.nextTick();
    if (!this.form?.contains(document.activeElement)) this.historyShown = false;
  };

  private async saveSearch(area: string, text: string): Promise<void> {
    // if this fails, the search goes on
    await CoreUtils.ignoreErrors(CoreSearchHistory.insertOrUpdateSearchText(area, text));
    await this.loadHistory();
  }

  private async loadHistory(): Promise<void> {
    if (!this.searchArea) return;
    this.history = await CoreUtils.ignoreErrors(CoreSearchHistory.getSearchHistory(this.searchArea), this.history);
  }
}
