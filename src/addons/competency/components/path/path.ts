import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { AddonCompetencyPath } from '../../types';

/** Where a competency stands in its framework. */
@Component({
  selector: 'addon-competency-path',
  templateUrl: './path.html',
  styleUrl: '../links.scss',
  standalone: false,
})
export class AddonCompetencyPathComponent {
  @Input() path!: AddonCompetencyPath;
  /** Whether the framework leads to its page on the site. */
  @Input() linksFramework = false;
  /** Whether the user can look at the competencies above. */
  @Input() linksAncestors = false;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;

  /** Id of a competency above that the user wants to see. */
  @Output() readonly openSummary = new EventEmitter<number>();

  get frameworkUrl(): string {
    const { pluginbaseurl, framework, pagecontextid } = this.path;
    return `${pluginbaseurl}/competencies.php?competencyframeworkid=${framework.id}&pagecontextid=${pagecontextid}`;
  }
}
