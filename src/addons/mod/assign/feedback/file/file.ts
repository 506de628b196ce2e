/*
 * Gives the shared list of feedback files a second selector; the behaviour is all inherited from
 * the base class.
 */
import { Component } from '@angular/core';
import { AddonModAssignFeedbackFilesComponent } from '../files-component';

@Component({ selector: 'addon-mod-assign-feedback-file', templateUrl: '../files.html', standalone: false })
export class AddonModAssignFeedbackFileComponent extends AddonModAssignFeedbackFilesComponent {}
