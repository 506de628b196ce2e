/*
 * Shows one cell of a report's row without keeping any state of the row. Whether it is expanded
 * comes in as an input, and a toggle only goes out as an event with the row's index.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { CoreReportBuilder } from '../../services/reportbuilder';
import type { CoreReportBuilderCell } from '../../types';

/** A value on the card of a row. */
@Component({
  selector: 'core-report-builder-report-column',
  templateUrl: './report-column.html',
  styleUrl: './report-column.scss',
  standalone: false,
})
export class CoreReportBuilderReportColumnComponent {
  @Input() column?: CoreReportBuilderCell;
  @Input() columnIndex = 0;
  @Input() rowIndex = 0;
  @Input() header = '';
  /** Context level of the value, for the site's filters. */
  @Input() source = '';
  @Input() contextId?: number;
  @Input() isExpanded = false;
  @Input() isExpandable = false;
  @Input() showFirstTitle = false;

  @Output() readonly onToggleRow = new EventEmitter<number>();

  /**
   * Templates only reach members of their class, so the check of the service is passed on here.
   */
  readonly isString = (value: unknown): value is string => CoreReportBuilder.isString(value);

  toggleRow(): void {
    this.onToggleRow.emit(this.rowIndex);
  }
}
