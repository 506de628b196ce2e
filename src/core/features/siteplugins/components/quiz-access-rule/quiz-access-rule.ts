import { Component, Input, type OnInit } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { AddonModQuizAccessRuleDelegate } from '@/addons/mod/quiz/services/access-rules-delegate';
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '@/addons/mod/quiz/types';
import { COMPILE_INIT_TEMPLATE, CoreSitePluginsCompileInitComponent } from '../../classes/compile-init-component';

/** What an access rule that a plugin brings asks before an attempt. */
@Component({ selector: 'core-site-plugins-quiz-access-rule', template: COMPILE_INIT_TEMPLATE, standalone: false })
export class CoreSitePluginsQuizAccessRuleComponent extends CoreSitePluginsCompileInitComponent implements OnInit {
  @Input() rule?: string;
  @Input() quiz?: AddonModQuizQuizWSData;
  /** Absent for a new attempt. */
  @Input() attempt?: AddonModQuizAttemptWSData;
  /** Whether the quiz is being downloaded. */
  @Input() prefetch?: boolean;
  @Input() siteId?: string;
  /** Takes the answers. */
  @Input() form?: FormGroup;

  ngOnInit(): void {
    const { rule, quiz, attempt, prefetch, siteId, form } = this;
    if (!rule) return;
    Object.assign(this.jsData, { rule, quiz, attempt, prefetch, siteId, form });
    this.getHandlerData(AddonModQuizAccessRuleDelegate.getHandlerName(rule));
  }
}
