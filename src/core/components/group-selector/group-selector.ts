import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { CoreGroupInfo } from '@/core/services/groups';

/** Lets the user choose a group of an activity that works in groups. */
@Component({
  selector: 'core-group-selector',
  templateUrl: './group-selector.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
  standalone: false,
})
export class CoreGroupSelectorComponent {
  @Input() groupInfo?: CoreGroupInfo;
  /** A note that is only shown when there are several groups. */
  @Input() multipleGroupsMessage?: string;
  /** Id of the chosen group. */
  @Input() selected?: number;
  @Input() courseId?: number;

  @Output() readonly selectedChange = new EventEmitter<number>();

  select(groupId: number): void {
    this.selected = groupId;
    this.selectedChange.emit(groupId);
  }
}
