/*
 * Adds an empty password field to the form that the rules share, under the same name that the
 * handler looks for in the preflight data.
 */
import { Component, type OnInit } from '@angular/core';
import { FormControl } from '@angular/forms';
import { AddonModQuizAccessRuleComponent } from '../component';

/** Asks for the password of a quiz. */
@Component({ selector: 'addon-mod-quiz-access-password', templateUrl: './component.html', standalone: false })
export class AddonModQuizAccessPasswordComponent extends AddonModQuizAccessRuleComponent implements OnInit {
  ngOnInit(): void {
    this.form?.addControl('quizpassword', new FormControl(''));
  }
}
