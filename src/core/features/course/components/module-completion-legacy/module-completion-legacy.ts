/*
 * Picks an icon and a sentence that tell how far the user is with an activity. The tracking and
 * the state select one name in NAMES, which then serves for both the image file and the language
 * key. The image is set at once, while the sentence has to wait for the formatted activity name
 * and, after an override, for a user's profile. Clicks go to toggleManualCompletion, and changes
 * announced through onManualCompletionChange go to takeOver until the component is destroyed.
 */
import { Component, type OnDestroy } from '@angular/core';
import { CoreFilterHelper } from '@/core/features/filter/services/filter-helper';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { onManualCompletionChange, toggleManualCompletion } from '../../classes/manual-completion';
import { CoreCourseModuleCompletionBaseComponent } from '../../classes/module-completion-base';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../../constants';

const { COMPLETION_INCOMPLETE, COMPLETION_COMPLETE, COMPLETION_COMPLETE_PASS, COMPLETION_COMPLETE_FAIL } =
  CoreCourseCompletionState;
const { COMPLETION_TRACKING_NONE, COMPLETION_TRACKING_MANUAL, COMPLETION_TRACKING_AUTOMATIC } =
  CoreCourseCompletionTracking;

/** The last part of the names of the images, and of the keys of their texts. */
const NAMES: Record<CoreCourseCompletionTracking, Partial<Record<CoreCourseCompletionState, string>>> = {
  [COMPLETION_TRACKING_NONE]: {},
  [COMPLETION_TRACKING_MANUAL]: { [COMPLETION_INCOMPLETE]: 'manual-n', [COMPLETION_COMPLETE]: 'manual-y' },
  [COMPLETION_TRACKING_AUTOMATIC]: {
    [COMPLETION_INCOMPLETE]: 'auto-n',
    [COMPLETION_COMPLETE]: 'auto-y',
    [COMPLETION_COMPLETE_PASS]: 'auto-pass',
    [COMPLETION_COMPLETE_FAIL]: 'auto-fail',
  },
};

const NAME_LENGTH = 50;

/** Shows with an icon whether an activity is done, in the way of older sites. */
@Component({
  selector: 'core-course-module-completion-legacy',
  templateUrl: './module-completion-legacy.html',
  styles: 'img { display: block; width: 24px; height: 24px; }',
  standalone: false,
})
export class CoreCourseModuleCompletionLegacyComponent
  extends CoreCourseModuleCompletionBaseComponent
  implements OnDestroy
{
  image?: string;
  description = '';
  isManual = false;

  /**
   * The observer starts while the object is being constructed, before Angular has set the inputs.
   * The first argument is therefore a function, which reads the completion when it is needed and
   * not now.
   */
  private readonly completionObserver = onManualCompletionChange(
    () => this.completion,
    (completion) => void this.takeOver(completion),
  );

  ngOnDestroy(): void {
    this.completionObserver.off();
  }

  async completionClicked(event: Event): Promise<void> {
    if (!this.completion) return;
    event.preventDefault();
    // a tap elsewhere on the row opens the activity
    event.stopPropagation();
    await toggleManualCompletion(this.completion);
  }

  protected override async calculateData(): Promise<void> {
    const { completion, moduleName, moduleId } = this;
    if (!completion) return;
    const { tracking, state, courseId } = completion;
    const overrideby = completion.overrideby ?? 0;
    // A tracking without an entry falls back to an empty object, so an unknown combination gives
    // undefined instead of an error. Manual tracking has names for two states only.
    const name = (NAMES[tracking] ?? {})[state];
    // With manual tracking, an incomplete state and overrideby 3, the name is "manual-n" and the
    // suffix "-override", so the image is completion-manual-n-override.svg.
    const suffix = overrideby > 0 ? '-override' : '';
    this.isManual = tracking === COMPLETION_TRACKING_MANUAL;
    // Without a name, the image and the description keep the values they had.
    if (!name) return;

    this.image = `assets/img/completion/completion-${name}${suffix}.svg`;
    if (!moduleName || moduleId === undefined) return;

    const options = { clean: true, singleLine: true, shortenLength: NAME_LENGTH, courseId };
    const { text: modname } = await CoreFilterHelper.getFiltersAndFormatText(moduleName, 'module', moduleId, options);
    // Without an override this is the empty string, which passes the check below. It is undefined
    // only if there was an override and the profile or its full name couldn't be had.
    const overrideuser =
      suffix && (await CoreUtils.ignoreErrors(CoreUser.getProfile(overrideby, courseId, true)))?.fullname;
    // the text would have a gap without the name, so the one that is shown stays
    if (overrideuser === undefined) return;

    // The texts for an override take an object with two values, the others take the activity name
    // itself as $a.
    this.description = Translate.instant(`core.completion-alt-${name}${suffix}`, {
      $a: suffix ? { overrideuser, modname } : modname,
    });
  }
}
