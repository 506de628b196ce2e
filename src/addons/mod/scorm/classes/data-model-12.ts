import { AddonModScormMode, AddonModScormPlayEvent } from '../constants';
import type {
  AddonModScormDataMap,
  AddonModScormDataValue,
  AddonModScormPlayEventData,
  AddonModScormRecord,
  AddonModScormTrack,
  AddonModScormUserDataMap,
} from '../types';
import {
  type AddonModScormDataModelElement,
  type AddonModScormDataModelTable,
  CORE_SCORE_CHILDREN,
  createTable,
  hasIndex,
  toDotName,
  toGenericName,
  toStoredName,
} from './data-model-12/elements';
import { ERROR_TEXTS } from './data-model-12/errors';
import { addTime } from './data-model-12/time';

/** Time between a change and the commit that follows by itself, in milliseconds. */
const AUTO_COMMIT_DELAY = 60000;

/** What the data model leaves to others. */
export interface AddonModScormDataModelHost {
  /**
   * Saves what a part has changed, and answers at once whether that went well.
   *
   * @param userData What all parts have now.
   */
  saveTracks(
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    offline: boolean,
    userData: AddonModScormUserDataMap,
  ): boolean;
  triggerEvent(name: AddonModScormPlayEvent, data: AddonModScormPlayEventData, siteId: string): void;
}

/** What the data model has to know of the package. */
export type AddonModScormDataModelPackage = Pick<AddonModScormRecord, 'id' | 'scormStandard' | 'autocommit' | 'auto'>;

/**
 * What the parts of a SCORM 1.2 package talk to while they play: it answers at once, and checks whatever they say.
 * There is one for all parts of an attempt. It runs in the app as well as in the window around the package, so it
 * imports nothing of the app.
 */
export class AddonModScormDataModel12 {
  initialized = false;
  errorCode = '0';
  /** What the parts have now, by names with points. */
  readonly currentUserData: AddonModScormUserDataMap = {};

  private readonly dataModel: Record<number, AddonModScormDataModelTable> = {};
  private readonly isStrict: boolean;
  private timeout?: ReturnType<typeof setTimeout>;

  constructor(
    readonly siteId: string,
    readonly scorm: AddonModScormDataModelPackage,
    public scoId: number,
    readonly attempt: number,
    userData: AddonModScormUserDataMap,
    readonly mode: string = AddonModScormMode.NORMAL,
    public offline = false,
    readonly canSaveTracks = true,
    private readonly host: AddonModScormDataModelHost,
  ) {
    this.isStrict = !!scorm.scormStandard;
    this.init(userData);
  }

  /** From now on, calls of the package are about this part. */
  loadSco(scoId: number): void {
    this.scoId = scoId;
    this.ensureSco(scoId);
  }

  setOffline(offline: boolean): void {
    this.offline = offline;
  }

  /** Commits at once what would be committed later. */
  commitPending(): void {
    if (this.timeout !== undefined) this.LMSCommit('');
  }

  // What packages call. The names are those of the standard.

  LMSInitialize(param: string): string {
    this.errorCode = '0';
    if (param !== '') return this.fail('201');
    if (this.initialized) return this.fail('101');
    this.initialized = true;
    return 'true';
  }

  LMSFinish(param: string): string {
    this.errorCode = '0';
    if (!this.canSave(param)) return 'false';

    this.initialized = false;
    const isSaved = this.storeData(true);
    const next = this.getEl('nav.event');
    if (next !== '')
      this.triggerEvent(
        next === 'continue' ? AddonModScormPlayEvent.LAUNCH_NEXT_SCO : AddonModScormPlayEvent.LAUNCH_PREV_SCO,
      );
    else if (this.scorm.auto) this.triggerEvent(AddonModScormPlayEvent.LAUNCH_NEXT_SCO);
    return this.finishSave(isSaved);
  }

  LMSCommit(param: string): string {
    clearTimeout(this.timeout);
    this.timeout = undefined;
    this.errorCode = '0';
    return this.canSave(param) ? this.finishSave(this.storeData(false)) : 'false';
  }

  LMSGetValue(element: string): string {
    this.errorCode = '0';
    if (!this.initialized) return this.failReading('301');
    if (!element) return this.failReading('201');

    const name = toDotName(String(element));
    const definition = this.findFor(name);
    if (definition)
      return definition.mod === 'w' ? this.failReading(definition.readerror ?? '404') : String(this.getEl(name));

    const [, parent, question] = /^(.*)\.(_children|_count)$/.exec(toGenericName(name)) ?? [];
    if (!parent || !this.find(parent)) return this.failReading('201');
    return this.failReading(question === '_children' ? '202' : '203');
  }

  LMSSetValue(element: string, value: unknown): string {
    this.errorCode = '0';
    if (!this.initialized) return this.fail('301');
    const name = toDotName(String(element ?? ''));
    const definition = this.findFor(name);
    if (!definition) return this.fail('201');
    const { mod, format = '', range, writeerror = '405' } = definition;
    if (mod === 'r') return this.fail(writeerror);
    const text = String(value ?? '');
    if (!new RegExp(format).test(text)) return this.fail(writeerror);
    if (hasIndex(name) && !this.addToLists(name)) return this.fail('201');

    if (this.scorm.autocommit) this.timeout ??= setTimeout(() => this.LMSCommit(''), AUTO_COMMIT_DELAY);
    // JavaScript would take an empty text for the number 0
    if (!range || text === '') {
      this.setEl(name, name === 'cmi.comments' ? `${this.getEl(name)}${text}` : text);
      return 'true';
    }
    const [lowest, highest] = range.split('#').map(Number);
    const number = /[a-z]/i.test(text) ? NaN : Number(text);
    if (!(number >= lowest && number <= highest)) return this.fail(writeerror);
    this.setEl(name, number);
    return 'true';
  }

  LMSGetLastError(): string {
    return this.errorCode;
  }

  LMSGetErrorString(code: string): string {
    return (code && ERROR_TEXTS[code]) || '';
  }

  LMSGetDiagnostic(code: string): string {
    return code || this.errorCode;
  }

  // Values.

  protected init(userData: AddonModScormUserDataMap): void {
    for (const [id, { defaultdata, userdata }] of Object.entries(userData))
      this.initSco(Number(id), defaultdata, userdata);
    this.ensureSco(this.scoId);
  }

  getEl(element: string): AddonModScormDataValue {
    return this.currentUserData[this.scoId]?.userdata[element] ?? '';
  }

  setEl(element: string, value: AddonModScormDataValue): void {
    this.ensureSco(this.scoId);
    this.currentUserData[this.scoId].userdata[element] = value;
  }

  /** What the part has changed since the last time. */
  protected collectData(): AddonModScormTrack[] {
    const table = this.dataModel[this.scoId];
    const tracks: AddonModScormTrack[] = [];
    for (const [element, value = ''] of Object.entries(this.currentUserData[this.scoId]?.userdata ?? {})) {
      if (!element.startsWith('cmi') || element === 'cmi.core.session_time') continue;

      const generic = this.find(toGenericName(element));
      if (!Object.hasOwn(table, element) && generic) table[element] = { ...generic };
      const definition = this.find(element);
      if (!definition || definition.mod === 'r' || definition.defaultvalue === value) continue;
      tracks.push({ element: toStoredName(element), value });
      definition.defaultvalue = value;
    }
    return tracks;
  }

  /** @param isFinishing Whether the part is done, so that its status and its time can be settled. */
  protected storeData(isFinishing: boolean): boolean {
    if (!this.canSaveTracks) return true;
    if (!isFinishing) return this.save(this.collectData());

    this.settleStatus();
    const total = this.totalTime();
    const isSaved = this.save([...this.collectData(), total]);
    // if the user opens the part again, its time is added to this total
    if (isSaved) {
      this.setEl('cmi.core.total_time', total.value);
      this.setEl('cmi.core.session_time', '00:00:00');
    }
    return isSaved;
  }

  protected totalTime(): AddonModScormTrack {
    return {
      element: 'cmi.core.total_time',
      value: this.addTime(String(this.getEl('cmi.core.total_time')), String(this.getEl('cmi.core.session_time'))),
    };
  }

  protected addTime(first: string, second: string): string {
    return addTime(first, second);
  }

  protected triggerEvent(name: AddonModScormPlayEvent): void {
    this.host.triggerEvent(name, { scormId: this.scorm.id, scoId: this.scoId, attempt: this.attempt }, this.siteId);
  }

  private save(tracks: AddonModScormTrack[]): boolean {
    const save = (): boolean =>
      this.host.saveTracks(this.scoId, this.attempt, tracks, this.offline, this.currentUserData);
    if (save()) return true;
    if (this.offline) return false;

    this.offline = true;
    this.triggerEvent(AddonModScormPlayEvent.GO_OFFLINE);
    return save();
  }

  private settleStatus(): void {
    if (this.getEl('cmi.core.lesson_status') === 'not attempted') this.setEl('cmi.core.lesson_status', 'completed');
    // the user has interrupted the part, and will go on with it
    if (this.getEl('cmi.core.lesson_status') === 'incomplete' && this.getEl('cmi.core.exit') === 'suspend') return;

    const mastery = this.getEl('cmi.student_data.mastery_score');
    const score = this.getEl('cmi.core.score.raw');
    if (
      this.mode !== AddonModScormMode.NORMAL ||
      this.getEl('cmi.core.credit') !== 'credit' ||
      mastery === '' ||
      score === ''
    )
      return;
    this.setEl('cmi.core.lesson_status', Number(score) >= Number(mastery) ? 'passed' : 'failed');
  }

  private canSave(param: string): boolean {
    if (param === '' && this.initialized) return true;
    this.errorCode = param === '' ? '301' : '201';
    return false;
  }

  private finishSave(isSaved: boolean): string {
    this.errorCode = isSaved ? '0' : '101';
    this.triggerEvent(AddonModScormPlayEvent.UPDATE_TOC);
    return String(isSaved);
  }

  private fail(code: string): string {
    this.errorCode = code;
    return 'false';
  }

  private failReading(code: string): string {
    this.errorCode = code;
    return '';
  }

  /** Says what an element may be, by the name that a package uses. */
  private findFor(name: string): AddonModScormDataModelElement | undefined {
    const definition = this.find(toGenericName(name));
    // only the table has names with "n": packages have to use a number
    return definition?.pattern && !hasIndex(name) ? undefined : definition;
  }

  private find(name: string): AddonModScormDataModelElement | undefined {
    const table = this.dataModel[this.scoId];
    return Object.hasOwn(table, name) ? table[name] : undefined;
  }

  /** A part that the site has no data of starts with nothing. */
  private ensureSco(scoId: number): void {
    if (!(scoId in this.currentUserData)) this.initSco(scoId, {}, {});
  }

  private initSco(scoId: number, start: AddonModScormDataMap, stored: AddonModScormDataMap): void {
    const table = (this.dataModel[scoId] = createTable(start, this.isStrict));
    const values: AddonModScormDataMap = {};
    this.currentUserData[scoId] = { scoid: scoId, userdata: values, defaultdata: {} };

    for (const [name, { defaultvalue, pattern }] of Object.entries(table))
      if (!pattern && defaultvalue !== undefined) values[name] = defaultvalue;
    for (const name of Object.keys(start))
      if (!hasIndex(name)) values[name] = table[name]?.defaultvalue ?? stored[name] ?? '';
    for (const [name, value] of Object.entries(stored)) {
      if (!hasIndex(name)) continue;
      values[toDotName(name)] = value;
      countStored(values, toDotName(name));
    }

    const isNormal = this.mode === AddonModScormMode.NORMAL;
    if (!values['cmi.core.lesson_status']) values['cmi.core.lesson_status'] = 'not attempted';
    values['cmi.core.credit'] = isNormal ? 'credit' : 'no-credit';
    values['cmi.core.lesson_mode'] = this.mode;
  }

  /** Makes room for an element in its lists. Answers whether it has a place there: lists have no gaps. */
  private addToLists(element: string): boolean {
    const [, list, index] = /^cmi\.(objectives|interactions)\.(\d+)\./.exec(element) ?? [];
    const addCounter = (name: string): void => {
      if (this.getEl(name) === '') this.setEl(name, 0);
    };
    if (list === 'objectives' && this.getEl(`cmi.objectives.${index}.score._children`) === '') {
      this.setEl(`cmi.objectives.${index}.score._children`, CORE_SCORE_CHILDREN);
      ['raw', 'min', 'max'].forEach((score) => this.setEl(`cmi.objectives.${index}.score.${score}`, ''));
    } else if (list === 'interactions') {
      addCounter(`cmi.interactions.${index}.objectives._count`);
      addCounter(`cmi.interactions.${index}.correct_responses._count`);
    }

    let hasPlace = true;
    for (const match of element.matchAll(/\.(\d+)(?=\.)/g)) {
      const counter = `${element.slice(0, match.index)}._count`;
      const position = Number(match[1]);
      addCounter(counter);
      const count = Number(this.getEl(counter));
      if (position === count) this.setEl(counter, count + 1);
      else if (position > count) hasPlace = false;
    }
    return hasPlace;
  }
}

/** Keeps the count of the list that a stored element belongs to, in whatever order the elements come. */
function countStored(values: AddonModScormDataMap, name: string): void {
  const [, list, index] = /^(cmi\.(?:evaluation\.comments|objectives|interactions))\.(\d+)\./.exec(name) ?? [];
  if (!list) return;
  const [, inner, innerIndex] = /^cmi\.interactions\.\d+\.(objectives|correct_responses)\.(\d+)\./.exec(name) ?? [];
  count(`${list}._count`, Number(index));
  if (inner) count(`${list}.${index}.${inner}._count`, Number(innerIndex));

  function count(counter: string, position: number): void {
    const soFar = Number(values[counter] ?? 0);
    values[counter] = Math.max(soFar, position + 1);
  }
}
