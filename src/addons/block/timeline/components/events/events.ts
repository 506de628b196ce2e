import { Component, EventEmitter, Input, Output } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { CoreUtils } from '@/core/services/utils';
import { openLink } from '../../../classes/open-link';
import type { AddonBlockTimelineDayEvents } from '../../types';

/** Events of the timeline, day by day. */
@Component({
  selector: 'addon-block-timeline-events',
  templateUrl: './events.html',
  styleUrl: './events.scss',
  standalone: false,
})
export class AddonBlockTimelineEventsComponent {
  @Input() events: AddonBlockTimelineDayEvents[] = [];
  /** The course to which all of them belong. */
  @Input() course?: CoreCoursesEnrolledCourse;
  /** Whether each event says to which course it belongs. */
  @Input({ transform: isNotOff }) showInlineCourse = true;
  @Input({ transform: isOn }) canLoadMore = false;
  @Input({ transform: isOn }) loadingMore = false;

  /** How many days are drawn at once, which is about a full screen. The others follow once the page has been shown. */
  readonly firstDays = 6;

  @Output() readonly loadMore = new EventEmitter<void>();

  /** Opens the page of an event, or the one on which its task is done. */
  async action(event: Event, url: string): Promise<void> {
    await CoreUtils.ignoreErrors(openLink(event, url));
  }
}
