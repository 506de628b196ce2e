import type { SitePlugin } from '../siteplugins';

/**
 * Creates a method that the app calls once, when the user logs in. It returns a template, and a script whose functions
 * replace those of the app's handler.
 */
const part =
  (html: string, javascript = '') =>
  () => ({ templates: html ? { main: html } : undefined, javascript });

/** One small example for each kind of extension that plugins can add to activities of the app. */
export const PARTS: SitePlugin = {
  component: 'local_parts',
  version: '2026011500',
  lang: {
    en: {
      pluginname: 'Small parts',
      camera: 'I know that nobody watches me.',
      colour: 'Favourite colour',
      sketch: 'Describe your sketch',
      stars: 'Stars',
      thumbs: 'Thumbs up?',
      brag: 'I am sure of this one',
      pigeons: 'Pigeons',
      pigeoncount: 'Your pigeons are fed at eight.',
    },
  },

  handlers: {
    rule: { delegate: 'AddonModQuizAccessRuleDelegate', kestrocomponent: 'quizaccess_proctor', method: 'rule' },
    question: { delegate: 'CoreQuestionDelegate', kestrocomponent: 'qtype_slider', method: 'question' },
    behaviour: { delegate: 'CoreQuestionBehaviourDelegate', kestrocomponent: 'qbehaviour_brag', method: 'behaviour' },
    submission: {
      delegate: 'AddonModAssignSubmissionDelegate',
      kestrocomponent: 'assignsubmission_sketch',
      method: 'submission',
    },
    feedback: {
      delegate: 'AddonModAssignFeedbackDelegate',
      kestrocomponent: 'assignfeedback_stars',
      method: 'feedback',
    },
    strategy: {
      delegate: 'AddonWorkshopAssessmentStrategyDelegate',
      kestrocomponent: 'workshopform_thumbs',
      method: 'strategy',
    },
    field: { delegate: 'CoreUserProfileFieldDelegate', kestrocomponent: 'profilefield_colour', method: 'field' },
    enrolment: {
      delegate: 'CoreEnrolDelegate',
      kestrocomponent: 'enrol_invitation',
      enrolmentAction: 'self',
      method: 'enrolment',
      infoIcons: [{ label: 'plugin.local_parts.pluginname', icon: 'fas-envelope-open' }],
    },
    output: {
      delegate: 'AddonMessageOutputDelegate',
      kestrocomponent: 'message_pigeon',
      method: 'output',
      displaydata: { title: 'pigeons', icon: 'fas-dove' },
    },
  },

  methods: {
    // This template is added to a form of the app. The site gets the values of its fields with each attempt.
    rule: part(
      `
      <ion-item lines="none" [formGroup]="form">
        <ion-checkbox formControlName="proctor" labelPlacement="end">{{ 'plugin.local_parts.camera' | translate }}</ion-checkbox>
      </ion-item>`,
      `
      ({
        componentInit: function() {
          this.form.addControl('proctor', this.FormBuilder.control(false, this.Validators.requiredTrue));
        },
      })`,
    ),

    question: part(
      `
      <core-format-text [text]="question.text"></core-format-text>
      <ion-range [name]="field" min="0" max="10" snaps="true" ticks="true" pin="true" [disabled]="review" [(ngModel)]="value"></ion-range>
      <input type="hidden" [name]="field" [value]="value">`,
      `
      ({
        componentInit: function() {
          const element = this.CoreDomUtilsProvider.convertToElement(this.question.html), input = element.querySelector('input[name*="answer"]');
          this.question.text = (element.querySelector('.qtext') || element).innerHTML;
          this.field = input ? input.name : '';
          this.value = input ? Number(input.value) : 0;
        },
        isCompleteResponse: function(question, answers) { return answers.answer ? 1 : 0; },
      })`,
    ),

    behaviour: part(
      '<ion-item lines="none"><ion-checkbox>{{ \'plugin.local_parts.brag\' | translate }}</ion-checkbox></ion-item>',
    ),

    submission: part(
      `
      <p *ngIf="!edit">{{ plugin.editorfields?.[0]?.text }}</p>
      <ion-textarea *ngIf="edit" name="sketch" autoGrow="true" [label]="'plugin.local_parts.sketch' | translate" labelPlacement="stacked"></ion-textarea>`,
      `
      ({
        isEnabledForEdit: function() { return true; },
        isEmpty: function(assign, plugin) { return !plugin.editorfields || !plugin.editorfields[0].text; },
        hasDataChanged: function(assign, submission, plugin, input) { return input.sketch !== (plugin.editorfields || [{ text: '' }])[0].text; },
        prepareSubmissionData: function(assign, submission, plugin, input, data) { data.sketch = input.sketch; },
      })`,
    ),

    feedback: part(
      '<ion-icon *ngFor="let star of [1, 2, 3]" name="fas-star" [attr.aria-label]="\'plugin.local_parts.stars\' | translate"></ion-icon>',
    ),

    strategy: part(
      `
      <ion-item *ngFor="let field of assessment.form.fields; let index = index">
        <ion-toggle [disabled]="!edit" [(ngModel)]="selectedValues[index].grade">{{ 'plugin.local_parts.thumbs' | translate }} {{ field.description }}</ion-toggle>
      </ion-item>`,
      `
      ({ getOriginalValues: function(form) { return form.fields.map(function(field) { return { number: field.number, grade: 0 }; }); } })`,
    ),

    field: part(
      `
      <p *ngIf="!edit"><span [style.background]="field.value" class="colour"></span> {{ field.value }}</p>
      <input *ngIf="edit" type="color" [attr.aria-label]="'plugin.local_parts.colour' | translate" [formControl]="control">`,
      `
      ({
        componentInit: function() {
          this.control = this.FormBuilder.control(this.field.defaultdata || '#2b388f');
          if (this.form) this.form.addControl('profile_field_' + this.field.shortname, this.control);
        },
      })`,
    ),

    enrolment: part('', '({ enrol: async function(method) { return false; } })'),

    output: part('<p class="ion-padding">{{ \'plugin.local_parts.pigeoncount\' | translate }}</p>'),
  },
};
