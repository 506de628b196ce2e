import { Component, EventEmitter, Input, Output } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModWorkshopPhaseTask } from '../../types';

/** How far somebody is with a task. */
interface State {
  icon: string;
  color?: string;
  /** Key of its name. */
  label: string;
}

const TO_DO: State = { icon: 'far-circle', label: 'addon.mod_workshop.tasktodo' };
const MISSED: State = { icon: 'fas-circle-xmark', color: 'danger', label: 'addon.mod_workshop.taskfail' };
const INFO: State = { icon: 'fas-circle-info', color: 'info', label: 'addon.mod_workshop.taskinfo' };
const DONE: State = { icon: 'fas-circle-check', color: 'success', label: 'addon.mod_workshop.taskdone' };

/** Something that the user has to do in a phase. */
@Component({
  selector: 'addon-mod-workshop-task',
  templateUrl: './task.html',
  styleUrl: './task.scss',
  standalone: false,
})
export class AddonModWorkshopTaskComponent {
  @Input({ required: true }) task!: AddonModWorkshopPhaseTask;
  /** Whether it is not the time for it. */
  @Input() dimmed = false;
  /** Whether nothing follows it in a card. */
  @Input() last = false;
  /** The user wants to do it. */
  @Output() readonly run = new EventEmitter<void>();

  get isSubmit(): boolean {
    return this.task.code === 'submit';
  }

  get canRun(): boolean {
    return this.isSubmit || !!this.task.link;
  }

  get state(): State {
    const { completed } = this.task;
    if (completed === undefined || completed === null) return TO_DO;
    if (completed === 'info') return INFO;
    return CoreUtils.isTrueOrOne(completed) ? DONE : MISSED;
  }
}
