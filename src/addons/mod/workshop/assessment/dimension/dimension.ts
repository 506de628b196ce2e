import { Component, Input } from '@angular/core';
import type { AddonModWorkshopDimension } from '../../types';

/** The card of a criterion. What is chosen for it stands inside. */
@Component({
  selector: 'addon-mod-workshop-dimension',
  templateUrl: './dimension.html',
  styleUrl: './dimension.scss',
  standalone: false,
})
export class AddonModWorkshopDimensionComponent {
  @Input({ required: true }) dimension!: AddonModWorkshopDimension;
  @Input() moduleId?: number;
  @Input() courseId?: number;
  /** Whether the criterion as a whole has to be answered. */
  @Input() required = false;
  @Input() error?: string;
}
