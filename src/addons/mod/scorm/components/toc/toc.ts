import { Component, Input, type OnInit } from '@angular/core';
import { ModalController } from '@/core/singletons';
import { AddonModScormMode } from '../../constants';
import { canLaunch } from '../../services/scorm-helper';
import type { AddonModScormAccessInfo, AddonModScormTocEntry } from '../../types';

/** The table of contents beside the player. Closes with the chosen entry. */
@Component({ selector: 'addon-mod-scorm-toc', templateUrl: './toc.html', standalone: false })
export class AddonModScormTocComponent implements OnInit {
  @Input() toc: AddonModScormTocEntry[] = [];
  /** The attempt that is shown, when it isn't the last one. */
  @Input() attemptToContinue?: number;
  /** Id of the entry that is being played. */
  @Input() selected?: number;
  @Input() moduleId?: number;
  @Input() courseId?: number;
  @Input() accessInfo?: AddonModScormAccessInfo;
  @Input() mode = '';

  isBrowse = false;
  isReview = false;

  ngOnInit(): void {
    this.isBrowse = this.mode === AddonModScormMode.BROWSE;
    this.isReview = this.mode === AddonModScormMode.REVIEW;
  }

  loadSco(sco: AddonModScormTocEntry): void {
    if (canLaunch(sco)) void ModalController.dismiss(sco);
  }

  closeModal(): void {
    void ModalController.dismiss();
  }
}
