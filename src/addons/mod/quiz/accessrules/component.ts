import { Directive, Input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../types';

/** Base of what access rules ask the user before an attempt. */
@Directive()
export abstract class AddonModQuizAccessRuleComponent {
  @Input() rule = '';
  @Input() quiz?: AddonModQuizQuizWSData;
  /** The attempt to go on with; absent for a new one. */
  @Input() attempt?: AddonModQuizAttemptWSData;
  /** Whether the quiz is being downloaded. */
  @Input() prefetch = false;
  @Input() siteId?: string;
  /** Shared by all rules. A component with fields adds them. */
  @Input() form?: FormGroup;
}
