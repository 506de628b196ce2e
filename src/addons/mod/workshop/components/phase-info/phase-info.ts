import { Component, Input, type OnInit } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { ModalController } from '@/core/singletons';
import { addTaskLinks } from '../../classes/user-plan';
import type { AddonModWorkshopPhase } from '../../constants';
import type { AddonModWorkshopPhaseData, AddonModWorkshopPhaseTask } from '../../types';

/** All phases with what there is to do in them. Closes with true when the user wants to hand in. */
@Component({
  selector: 'addon-mod-workshop-phase-info',
  templateUrl: './phase-info.html',
  styleUrl: './phase-info.scss',
  standalone: false,
})
export class AddonModWorkshopPhaseInfoComponent implements OnInit {
  @Input() phases: AddonModWorkshopPhaseData[] = [];
  /** The current one. */
  @Input() workshopPhase?: AddonModWorkshopPhase;
  /** Whether the user can hand in now. */
  @Input() showSubmit = false;
  /** Address of the workshop on the site. */
  @Input() externalUrl?: string;

  ngOnInit(): void {
    for (const phase of this.phases) {
      addTaskLinks(phase, this.externalUrl);
      phase.switchUrl = phase.actions.find(({ type, url }) => type === 'switchphase' && url)?.url ?? '';
    }
  }

  async closeModal(): Promise<void> {
    await ModalController.dismiss();
  }

  async runTask({ code, link }: AddonModWorkshopPhaseTask): Promise<void> {
    if (code === 'submit') await ModalController.dismiss(true);
    else if (link) void CoreUtils.openInBrowser(link);
  }
}
