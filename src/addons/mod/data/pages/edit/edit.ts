import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { FormRecord } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CanLeave } from '@/core/guards/can-leave';
import { IonContent } from '@/core/ionic';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { CoreTime } from '@/core/singletons/time';
import { getGroupInfo } from '../../classes/groups';
import { renderForm } from '../../classes/render-form';
import { saveEntry } from '../../classes/save-entry';
import type { AddonModDataTemplateData } from '../../classes/templates/template-data';
import { ADDON_MOD_DATA_AUTO_SYNCED, ADDON_MOD_DATA_COMPONENT, ADDON_MOD_DATA_ENTRY_CHANGED } from '../../constants';
import { AddonModData } from '../../services/data';
import { AddonModDataHelper } from '../../services/data-helper';
import { AddonModDataOffline } from '../../services/data-offline';
import { AddonModDataSync } from '../../services/data-sync';
import type {
  AddonModDataContents,
  AddonModDataDatabaseRecord,
  AddonModDataEntryContent,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
  AddonModDataForm,
  AddonModDataSaveResult,
} from '../../types';

/** Height of a field with its label, in pixels. */
const ROOM_FOR_FIELD = 120;

/** The form for an entry. An entry that is not sent yet is treated as a new one, and replaced when it is saved. */
@Component({
  selector: 'page-addon-mod-data-edit',
  templateUrl: './edit.html',
  styleUrl: './edit.scss',
  standalone: false,
})
export class AddonModDataEditPage implements OnInit, OnDestroy, CanLeave {
  courseId = 0;
  cmId = 0;
  entryId?: number;
  title = '';
  database?: AddonModDataDatabaseRecord;
  entry?: AddonModDataEntryRecord;
  groupInfo?: CoreGroupInfo;
  selectedGroup = 0;
  readonly editForm: AddonModDataForm = new FormRecord({});
  editFormRender = '';
  templateData?: AddonModDataTemplateData;
  loaded = false;

  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild('editFormEl') private formElement?: ElementRef<HTMLFormElement>;
  private fields: AddonModDataFieldRecord[] = [];
  /** The fields that are in the form. */
  private shownFields: AddonModDataFieldRecord[] = [];
  /** The values at the start, for finding out whether the user has changed anything. */
  private originalData: AddonModDataContents = {};
  private initialSelectedGroup = 0;
  /** Whether the entry has to be stored on the device, because sending a part of it has failed. */
  private offline = false;
  private forceLeave = false;
  private isSaving = false;
  private isDestroyed = false;
  /** Id of a new entry on the device. */
  private newEntryId?: number;
  private readonly siteId = CoreSites.getCurrentSiteId();
  /** Identifies this page when it prevents synchronisation. Another tab of the app may do the same at the same time. */
  private readonly operation = CoreForms.uniqueId('edit');
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  /** Learns the entry's new id if the entry is sent right before the form opens. */
  private readonly syncObserver = CoreEvents.on(
    ADDON_MOD_DATA_AUTO_SYNCED,
    ({ entryId, offlineEntryId }) => {
      if (offlineEntryId && offlineEntryId === this.entryId && entryId) this.entryId = entryId;
    },
    this.siteId,
  );
  private readonly logView = CoreTime.once(() => this.performLogView());

  /** Whether the site has the entry. */
  get isEditing(): boolean {
    return !!this.entryId && this.entryId > 0;
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await this.leave();
      return;
    }
    this.entryId = CoreNavigator.getRouteNumberParam('entryId', { route }) || undefined;
    this.title = CoreNavigator.getRouteParam('title', { route }) ?? '';
    this.selectedGroup = CoreNavigator.getRouteNumberParam('group', { route }) ?? 0;
    await this.fetchEntryData();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.syncObserver.off();
    if (this.database)
      CoreSync.unblockOperation(ADDON_MOD_DATA_COMPONENT, this.database.id, this.operation, this.siteId);
  }

  async canLeave(): Promise<boolean> {
    const { forceLeave, entry, editForm, shownFields, originalData } = this;
    if (forceLeave || !entry) return true;
    if (AddonModDataHelper.hasEditDataChanged(editForm.value, shownFields, originalData) || this.hasGroupChanged()) {
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    }
    // the user may come back to the form, as another tab of the app only hides it
    this.destroyRef.onDestroy(() => this.clearTmpFiles());
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
    return true;
  }

  async save(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { database, entry, shownFields, entryId } = this;
    const values = this.editForm.value;
    if (!database || !entry || this.isSaving) return;
    if (!AddonModDataHelper.hasEditDataChanged(values, shownFields, entry.contents) && !this.hasGroupChanged()) {
      if (entryId) await this.returnToEntryList();
      else void CoreDomUtils.showErrorModal('addon.mod_data.emptyaddform', true);
      return;
    }

    this.isSaving = true;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const { courseId, fields, selectedGroup: groupId, siteId, isEditing } = this;
      const id = entryId ?? (this.newEntryId ??= -CoreSiteClock.now());
      const result = await saveEntry(
        { database, id, courseId, groupId, isEditing, contents: entry.contents, values, fields, shownFields, siteId },
        this.offline,
      );
      this.offline ||= !!result.isKept;
      if (this.isEditing ? result.updated : result.newentryid) await this.entrySaved(database, result);
      else await this.showErrors(result);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Cannot edit entry');
    } finally {
      this.isSaving = false;
      void modal.dismiss();
    }
  }

  private async fetchEntryData(): Promise<void> {
    const { courseId, cmId } = this;
    try {
      const database = await AddonModData.getDatabase(courseId, cmId);
      if (this.isDestroyed) return;
      this.database = database;
      this.title = database.name || this.title;
      if (this.entryId) await this.clearDoubts(database.id);
      // prevents the old version of the entry from being sent while the user is changing it
      CoreSync.blockOperation(ADDON_MOD_DATA_COMPONENT, database.id, this.operation, this.siteId);
      await AddonModDataSync.waitForSync(database.id, this.siteId);

      this.fields = await AddonModData.getFields(database.id, { cmId });
      // loads the latest version, as saving an older one would undo changes that others have made since
      if (this.entryId && this.isEditing)
        await CoreUtils.ignoreErrors(AddonModData.invalidateEntryData(database.id, this.entryId, this.siteId));
      const { entry } = await AddonModDataHelper.fetchEntry(database, this.fields, this.entryId ?? 0);
      if (entry.id < 0 && !entry.hasOffline) throw new CoreError('');
      if (this.entryId) this.selectedGroup = entry.groupid;
      if (!this.isEditing && !(await this.loadGroups(database))) {
        void CoreDomUtils.showErrorModal('addon.mod_data.noaccess', true);
        return await this.leave();
      }
      this.showForm(database, entry);
      this.logView();
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    }
    this.loaded = true;
  }

  /** Finds out whether the site has an entry that still waits. If it has this one, the observer above gets its new id. */
  private async clearDoubts(dataId: number): Promise<void> {
    await CoreUtils.ignoreErrors(AddonModDataSync.clearDoubts(dataId, this.siteId));
    this.offline = await AddonModDataOffline.hasDoubts(dataId, this.siteId);
  }

  /** Loads the groups to which the user can add entries. Answers whether the user can add any entry. */
  private async loadGroups({ id, coursemodule: cmId }: AddonModDataDatabaseRecord): Promise<boolean> {
    const groupInfo = await getGroupInfo(cmId);
    this.selectedGroup = this.initialSelectedGroup = CoreGroups.validateGroupId(this.selectedGroup, groupInfo);
    if (!groupInfo.groups.length) return (await AddonModData.getDatabaseAccessInformation(id, { cmId })).canaddentry;

    const groups = await Promise.all(
      groupInfo.groups.map(async (group) => {
        const { canaddentry } = await AddonModData.getDatabaseAccessInformation(id, { cmId, groupId: group.id });
        return canaddentry ? [group] : [];
      }),
    );
    const allowed = groups.flat();
    this.groupInfo = { ...groupInfo, groups: allowed };
    // links to the form don't contain a group, and the user may not be allowed to add entries to the first one
    if (allowed.length && !allowed.some((group) => group.id === this.selectedGroup))
      this.selectedGroup = this.initialSelectedGroup = allowed[0].id;
    return allowed.length > 0;
  }

  private showForm(database: AddonModDataDatabaseRecord, entry: AddonModDataEntryRecord): void {
    const { html, shown } = renderForm(database, this.fields);
    this.entry = entry;
    this.originalData = copyContents(entry.contents);
    this.shownFields = shown;
    this.editFormRender = html;
    this.templateData = {
      database,
      fields: Object.fromEntries(this.fields.map((field) => [field.id, field])),
      // the id of the entry is needed for storing drafts of texts
      contents: Object.fromEntries(this.fields.map(({ id }) => [id, { ...entry.contents[id], recordid: entry.id }])),
      form: this.editForm,
      errors: {},
      onFieldInit: (content) => this.fieldInit(content),
    };
  }

  /** If a field has set its value by itself, this doesn't count as a change by the user. */
  private fieldInit(content: AddonModDataEntryContent): void {
    const { fieldid = 0 } = content;
    const original = this.originalData[fieldid];
    if (!original?.content)
      this.originalData[fieldid] = { id: 0, recordid: this.entry?.id ?? 0, files: [], ...original, ...content };
  }

  private async entrySaved(
    { id: dataId }: AddonModDataDatabaseRecord,
    { sent, newentryid }: AddonModDataSaveResult,
  ): Promise<void> {
    const { entryId, siteId } = this;
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, !!sent, siteId);
    if (sent) {
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'data' });
      await CoreUtils.allPromisesIgnoringErrors([
        entryId && AddonModData.invalidateEntryData(dataId, entryId, siteId),
        AddonModData.invalidateEntriesData(dataId, siteId),
        // the number of entries that the user still has to add may have changed
        AddonModData.invalidateDatabaseAccessInformationData(dataId, siteId),
      ]);
    }
    const newEntryId = sent && entryId && entryId < 0 ? newentryid : undefined;
    CoreEvents.trigger(ADDON_MOD_DATA_ENTRY_CHANGED, { dataId, entryId, ...(newEntryId && { newEntryId }) }, siteId);
    await this.returnToEntryList();
  }

  /** Shows the error messages of the site: those about a field next to it, and all others in a dialog. */
  private async showErrors({
    fieldnotifications = [],
    generalnotifications = [],
  }: AddonModDataSaveResult): Promise<void> {
    const errors: Record<number, string> = {};
    const general = [...generalnotifications];
    for (const { fieldname, notification } of fieldnotifications) {
      const field = this.shownFields.find(({ name }) => name === fieldname);
      if (field) errors[field.id] = notification;
      else general.push(`${CoreTextUtils.escapeHTML(fieldname)}: ${notification}`);
    }
    if (this.templateData) this.templateData = { ...this.templateData, errors };
    if (general.length) {
      void CoreDomUtils.showAlert(
        Translate.instant('core.notice'),
        CoreTextUtils.buildMessage(general),
        Translate.instant('core.ok'),
      );
    }
    // waits until the messages are in the page
    await CoreUtils.nextTick();
    await this.scrollToFirstError();
  }

  private async scrollToFirstError(): Promise<void> {
    const form = this.formElement?.nativeElement;
    // scrolls a bit further up, as the message is below the field
    const options = { addYAxis: -ROOM_FOR_FIELD };
    if (!form || !(await CoreDom.scrollToElement(form, '.addon-data-error', options)))
      await this.content?.scrollToTop();
  }

  private hasGroupChanged(): boolean {
    return !this.isEditing && this.selectedGroup !== this.initialSelectedGroup;
  }

  private clearTmpFiles(): void {
    const { editForm, shownFields, entry } = this;
    if (entry)
      CoreFileUploader.clearTmpFiles(AddonModDataHelper.getEditTmpFiles(editForm.value, shownFields, entry.contents));
  }

  private async returnToEntryList(): Promise<void> {
    this.clearTmpFiles();
    await this.leave();
  }

  private async leave(): Promise<void> {
    this.forceLeave = true;
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  private performLogView(): void {
    const { isEditing, title: name, database, entryId, cmId } = this;
    if (!database) return;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: isEditing ? 'mod_data_update_entry' : 'mod_data_add_entry',
      name,
      data: { databaseid: database.id, category: 'data' },
      url: `/mod/data/edit.php?${isEditing ? `d=${database.id}&rid=${entryId}` : `id=${cmId}`}`,
    });
  }
}

const copyContents = (contents: AddonModDataContents): AddonModDataContents =>
  Object.fromEntries(Object.entries(contents).map(([id, content]) => [id, { ...content }]));
