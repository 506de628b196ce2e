import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ADDON_MOD_LESSON_COMPONENT } from '../../constants';
import type { AddonModLessonNextActivityLink } from '../../services/lesson-helper';
import type { AddonModLessonEOLData, AddonModLessonLessonWSData } from '../../types';

/** In this order, between the congratulation and the progress. */
const MESSAGES = [
  'notenoughtimespent',
  'numberofpagesviewed',
  'youshouldview',
  'numberofcorrectanswers',
  'displayscorewithessays',
  'displayscorewithoutessays',
  'yourcurrentgradeisoutof',
  'eolstudentoutoftimenoanswers',
  'welldone',
];

/** What there is to say at the end of a lesson. */
@Component({
  selector: 'addon-mod-lesson-summary',
  templateUrl: './summary.html',
  styleUrl: './summary.scss',
  standalone: false,
})
export class AddonModLessonSummaryComponent {
  @Input({ required: true }) eolData!: AddonModLessonEOLData;
  @Input({ required: true }) lesson!: AddonModLessonLessonWSData;
  @Input() courseId = 0;
  /** Whether the time ended before the user had finished. */
  @Input() outOfTime = false;
  /** The way to the next activity. */
  @Input() activityLink?: AddonModLessonNextActivityLink;
  /** Where the user can begin to review the lesson. */
  @Input() reviewPageId?: number;

  /** The user wants to review the lesson, from that page on. */
  @Output() readonly reviewed = new EventEmitter<number>();

  readonly component = ADDON_MOD_LESSON_COMPONENT;

  /** HTML. */
  get messages(): string[] {
    const { eolData } = this;
    return MESSAGES.filter(
      (name) => !(name === 'displayscorewithoutessays' && eolData['displayscorewithessays']),
    ).flatMap((name) => eolData[name]?.message || []);
  }

  get progress(): number | undefined {
    const item = this.lesson.progressbar ? this.eolData['progresscompleted'] : undefined;
    return item && Number(item.value);
  }
}
