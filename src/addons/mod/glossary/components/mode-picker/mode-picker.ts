import { Component, Input, type OnInit } from '@angular/core';
import { PopoverController } from '@/core/singletons';
import { getOfferedLists } from '../../classes/browse-modes';

/** Lets the user choose in which order to browse a glossary. */
@Component({ selector: 'addon-mod-glossary-mode-picker-popover', templateUrl: './mode-picker.html', standalone: false })
export class AddonModGlossaryModePickerPopoverComponent implements OnInit {
  /** Those that the glossary offers. */
  @Input() browseModes: string[] = [];
  /** Key of the list that is shown. */
  @Input() selectedMode = '';

  modes: { key: string; langkey: string }[] = [];

  ngOnInit(): void {
    this.modes = getOfferedLists(this.browseModes).map(({ key, langkey }) => ({ key, langkey }));
  }

  async modePicked(key: string): Promise<void> {
    await PopoverController.dismiss(key);
  }
}
