import { Component, EventEmitter, Input, type OnChanges, Output } from '@angular/core';
import type { CoreSearchGlobalSearchResult } from '../../types';

/** A search result: a course, a person, or an item of an activity or another part of the site. */
@Component({
  selector: 'core-search-global-search-result',
  templateUrl: './global-search-result.html',
  styleUrl: './global-search-result.scss',
  standalone: false,
})
export class CoreSearchGlobalSearchResultComponent implements OnChanges {
  @Input({ required: true }) result!: CoreSearchGlobalSearchResult;
  /** Whether the name of the course is shown. */
  @Input() showCourse?: boolean;

  @Output() readonly onClick = new EventEmitter<Event>();

  /** The place of the result, and its author. */
  renderedContext: CoreSearchGlobalSearchResult['context'];
  renderedIcon?: string;

  ngOnChanges(): void {
    const { context, module } = this.result;
    const courseName = this.showCourse === false ? undefined : context?.courseName;
    this.renderedContext = courseName || context?.userName ? { courseName, userName: context?.userName } : undefined;
    this.renderedIcon = module?.name === 'forum' && module.area === 'post' ? 'fa-message' : undefined;
  }
}
