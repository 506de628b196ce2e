/*
 * Shows the text of one submission, or lets the user edit it. On init the text is chosen, an
 * offline one before that of the plugin, and `loaded` is set last, which `isReady` reports. While
 * editing, a change restarts the timer that counts the words again. Otherwise a click opens the
 * whole text.
 */
import { Component, HostListener, type OnDestroy, type OnInit } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModAssignSubmissionPluginBaseComponent } from '../../classes/submission-plugin';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../../constants';
import { getSubmissionPluginText, getTextFiles } from '../../services/assign/states';
import type { AddonModAssignEditorData } from '../../types';

/** Pause in the typing after which words are counted, in milliseconds. */
const COUNT_DELAY = 1500;

/** The text of a submission. */
@Component({ selector: 'addon-mod-assign-submission-online-text', templateUrl: './onlinetext.html', standalone: false })
export class AddonModAssignSubmissionOnlineTextComponent
  extends AddonModAssignSubmissionPluginBaseComponent
  implements OnInit, OnDestroy
{
  readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  readonly currentUserId = CoreSites.getCurrentSiteUserId();
  control?: FormControl<string | null>;
  text = '';
  wordLimitEnabled = false;
  wordLimit = 0;
  words = 0;
  loaded = false;

  private countTimer?: ReturnType<typeof setTimeout>;

  override get isReady(): boolean {
    return this.loaded;
  }

  async ngOnInit(): Promise<void> {
    const { plugin, configs } = this;
    // Settings are strings, and '0' would be true as one. So it is parsed first: '0' gives 0 and
    // then false.
    this.wordLimitEnabled = !!parseInt(configs['wordlimitenabled'] || '0', 10);
    this.wordLimit = parseInt(configs['wordlimit'] || '0', 10);

    const stored = (await this.getOffline())?.plugindata['onlinetext_editor'] as AddonModAssignEditorData | undefined;
    // The check is on the stored object and not on its text, so an offline text that was emptied
    // still wins over the one in the plugin.
    this.text = stored
      ? CoreTextUtils.replacePluginfileUrls(stored.text, getTextFiles(plugin))
      : getSubmissionPluginText(plugin);
    if (this.edit) this.control = new FormControl(this.text);
    if (this.wordLimitEnabled) this.words = CoreTextUtils.countWords(this.text);
    this.loaded = true;
  }

  ngOnDestroy(): void {
    // A count that is still waiting would otherwise run on a destroyed component.
    clearTimeout(this.countTimer);
  }

  onChange(text?: string | null): void {
    if (!this.wordLimitEnabled) return;
    clearTimeout(this.countTimer);
    // Changes at 0 and 1000 ms lead to one count, at 2500 ms, as the second drops the first timer.
    this.countTimer = setTimeout(() => (this.words = CoreTextUtils.countWords(text)), COUNT_DELAY);
  }

  /** Opens the whole text on a page of its own. */
  @HostListener('click', ['$event'])
  async viewText(event: Event): Promise<void> {
    if (this.edit || !this.text || event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    const {
      assign: { cmid, course },
      component,
    } = this;
    await CoreTextUtils.viewText(this.plugin.name, this.text, {
      component,
      componentId: cmid,
      filter: true,
      contextLevel: 'module',
      instanceId: cmid,
      courseId: course,
    });
  }
}
