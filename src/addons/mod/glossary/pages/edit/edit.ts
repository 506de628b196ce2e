import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { FormControl } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { parseEntrySlug } from '../../classes/entry-slug';
import { ADDON_MOD_GLOSSARY_COMPONENT } from '../../constants';
import { AddonModGlossary } from '../../services/glossary';
import { AddonModGlossarySync } from '../../services/glossary-sync';
import type { AddonModGlossaryCategory, AddonModGlossaryEntry, AddonModGlossaryRecord } from '../../types';
import type { AddonModGlossaryFormHandler } from './form-handlers/base';
import { AddonModGlossaryNewFormHandler } from './form-handlers/new';
import { AddonModGlossaryOfflineFormHandler } from './form-handlers/offline';
import { AddonModGlossaryOnlineFormHandler } from './form-handlers/online';

/** What the form holds. */
export interface AddonModGlossaryFormData {
  concept: string;
  definition: string;
  /** 0 for a new entry. */
  timecreated: number;
  attachments: CoreFileEntry[];
  /** Ids. */
  categories: number[];
  /** One on each line. */
  aliases: string;
  usedynalink: boolean;
  casesensitive: boolean;
  fullmatch: boolean;
}

/** The form of an entry: of a new one, one that waits on the device, or one of the site. */
@Component({
  selector: 'page-addon-mod-glossary-edit',
  templateUrl: './edit.html',
  styleUrl: './edit.scss',
  standalone: false,
})
export class AddonModGlossaryEditPage implements OnInit, OnDestroy, CanLeave {
  @ViewChild('editFormEl') private formElement?: ElementRef<HTMLFormElement>;

  readonly component = ADDON_MOD_GLOSSARY_COMPONENT;
  readonly definitionControl = new FormControl<string | null>(null);
  courseId = 0;
  cmId = 0;
  glossary?: AddonModGlossaryRecord;
  /** The entry of the site that is changed. */
  entry?: AddonModGlossaryEntry;
  handler?: AddonModGlossaryFormHandler;
  loaded = false;
  categories: AddonModGlossaryCategory[] = [];
  showAliases = true;
  /** Tells the draft of one entry from that of another. */
  editorExtraParams: Record<string, unknown> = {};
  data: AddonModGlossaryFormData = {
    concept: '',
    definition: '',
    timecreated: 0,
    attachments: [],
    categories: [],
    aliases: '',
    usedynalink: false,
    casesensitive: false,
    fullmatch: false,
  };

  /** The form as it was opened; nothing for a new entry. */
  originalData?: AddonModGlossaryFormData;

  private saved = false;
  private isSaving = false;
  private isDestroyed = false;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      const slug = CoreNavigator.getRouteParam('entrySlug', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.handler = await this.createHandler(slug);
    } catch (error) {
      await this.fail(error);
      return;
    }
    await this.fetchData();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.handler?.destroy();
  }

  /** Fills the form with an entry that exists. */
  useData(data: AddonModGlossaryFormData): void {
    this.data = data;
    this.originalData = { ...data, attachments: [...data.attachments], categories: [...data.categories] };
    this.definitionControl.setValue(data.definition);
  }

  onDefinitionChange(text?: string | null): void {
    this.data.definition = text ?? '';
  }

  async save(): Promise<void> {
    const { glossary, handler, data } = this;
    if (!data.concept || !data.definition)
      return void CoreDomUtils.showErrorModal('addon.mod_glossary.fillfields', true);
    // a second tap may come before the dialog that blocks the screen
    if (!glossary || !handler || this.isSaving) return;

    this.isSaving = true;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const isSent = await handler.save(glossary);
      this.saved = true;
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, isSent, CoreSites.getCurrentSiteId());
      await CoreNavigator.backFrom(this.route, this.destroyRef);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_glossary.cannoteditentry', true);
    } finally {
      this.isSaving = false;
      void modal.dismiss();
    }
  }

  async canLeave(): Promise<boolean> {
    if (this.saved) return true;
    if (this.hasDataChanged()) await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    // the user may come back to the form, as another tab of the app only hides it
    this.destroyRef.onDestroy(() => CoreFileUploader.clearTmpFiles(this.data.attachments));
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, CoreSites.getCurrentSiteId());
    return true;
  }

  private async createHandler(slug?: string): Promise<AddonModGlossaryFormHandler> {
    if (!slug) return new AddonModGlossaryNewFormHandler(this);
    const { entryId, timeCreated } = parseEntrySlug(slug);
    if (timeCreated) {
      this.editorExtraParams = { timecreated: timeCreated };
      return new AddonModGlossaryOfflineFormHandler(this, timeCreated);
    }
    const { id } = await AddonModGlossary.getGlossary(this.courseId, this.cmId);
    await AddonModGlossarySync.clearDoubts(id);
    // Not the stored entry: others may have changed it since, and saving an old version would undo their changes. Nor what
    // filters have made of it: the other languages would be gone.
    const { entry } = await AddonModGlossary.getEntry(entryId, {
      cmId: this.cmId,
      readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN,
    });
    this.entry = entry;
    this.editorExtraParams = { timecreated: entry.timecreated };
    return new AddonModGlossaryOnlineFormHandler(this, entry);
  }

  private async fetchData(): Promise<void> {
    try {
      const glossary = await AddonModGlossary.getGlossary(this.courseId, this.cmId);
      await this.handler?.loadData(glossary);
      this.glossary = glossary;
      this.loaded = true;
      void this.logView(glossary);
    } catch (error) {
      await this.fail(error, 'addon.mod_glossary.errorloadingglossary');
    }
  }

  /** Says what is wrong and goes back, unless the user has left by now. */
  private async fail(error: unknown, defaultKey = 'addon.mod_glossary.errorloadingentry'): Promise<void> {
    if (this.isDestroyed) return;
    void CoreDomUtils.showErrorModalDefault(error, defaultKey, true);
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  private hasDataChanged(): boolean {
    const { data, originalData: original } = this;
    if (!original?.concept) return !!data.concept || !!data.definition || data.attachments.length > 0;
    return (
      !isSameText(original.definition, data.definition) ||
      data.concept !== original.concept ||
      CoreFileUploader.areFileListDifferent(data.attachments, original.attachments)
    );
  }

  private async logView({ id, name }: AddonModGlossaryRecord): Promise<void> {
    if (this.handler instanceof AddonModGlossaryOfflineFormHandler) return; // the site doesn't know the entry
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_glossary_get_glossaries_by_courses',
      name,
      data: { id, category: 'glossary' },
      url: `/mod/glossary/edit.php?cmid=${this.cmId}${this.entry ? `&id=${this.entry.id}` : ''}`,
    });
  }
}
