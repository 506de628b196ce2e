import { Component, EventEmitter, Input, Output } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { CoreUtils } from '@/core/services/utils';
import { openLink } from '../../../classes/open-link';
import type { AddonBlockTimelineDayEvents } from '../../types';

/** In pixels. Some events are lower, which the header of the page makes up for. */
const EVENT_HEIGHT = 120;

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

  @Output() readonly loadMore = new EventEmitter<void>();

  /**
   * How many days are drawn at once: those that fill the screen. The others follow once the page has been shown. Drawing
   * an event takes a slow phone some 20 milliseconds.
   */
  get firstDays(): number {
    let days = 0;
    for (let height = 0; height < screen.height && days < this.events.length; days++)
      height += this.events[days].events.length * EVENT_HEIGHT;
    return days;
  }

  /** Opens the page of an event, or the one on which its task is done. */
  async action(event: Event, url: string): Promise<void> {
    await CoreUtils.ignoreErrors(openLink(event, url));
  }
}
