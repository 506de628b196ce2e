import { Directive, HostListener, Input } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';

/** Makes an element open the profile of a user. */
@Directive({ selector: '[core-user-link]', standalone: false })
export class CoreUserLinkDirective {
  @Input() userId?: number | null;
  /** Id of the course in which the profile opens. */
  @Input() courseId?: number | null;

  @HostListener('click', ['$event'])
  async openProfile(event: Event): Promise<void> {
    if (event.defaultPrevented || !this.userId) return;
    event.preventDefault();
    event.stopPropagation();
    await CoreNavigator.navigateToSitePath('user', { params: { userId: this.userId, courseId: this.courseId } });
  }
}
