import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { AddonModQuizAttempt, AddonModQuizQuizData } from '../../types';

/** The user's attempts at a quiz. */
@Component({
  selector: 'addon-mod-quiz-attempts-table',
  templateUrl: './attempts-table.html',
  styleUrl: './attempts-table.scss',
  standalone: false,
})
export class AddonModQuizAttemptsTableComponent {
  @Input({ required: true }) quiz!: AddonModQuizQuizData;
  @Input({ required: true }) attempts!: AddonModQuizAttempt[];
  /** Tells the id of the attempt that the user wants to see. */
  @Output() readonly chosen = new EventEmitter<number>();
}
