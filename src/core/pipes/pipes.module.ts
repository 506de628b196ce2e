/*
 * Declares the pipes of this folder together and exports them, so that a module that imports this
 * one can use them in its templates.
 */
import { NgModule } from '@angular/core';
import { CoreBytesToSizePipe } from './bytes-to-size';
import { CoreCountPipe } from './count';
import { CoreCreateLinksPipe } from './create-links';
import { CoreDateDayOrTimePipe } from './date-day-or-time';
import { CoreDurationPipe } from './duration';
import { CoreFormatDatePipe } from './format-date';
import { CoreGraduallyPipe } from './gradually';
import { CoreLongListPipe } from './long-list';
import { CoreNounPipe } from './noun';
import { CorePlainTextPipe } from './plain-text';
import { CoreSecondsToHMSPipe } from './seconds-to-hms';
import { CoreTimeAgoPipe } from './time-ago';
import { CoreToLocaleStringPipe } from './to-locale-string';

/**
 * Serves as both declarations and exports, so a pipe added here is available to importing modules
 * at once. Pipes in this list must not be standalone, as Angular refuses to declare those.
 */
const PIPES = [
  CoreBytesToSizePipe,
  CoreCountPipe,
  CoreCreateLinksPipe,
  CoreDateDayOrTimePipe,
  CoreDurationPipe,
  CoreFormatDatePipe,
  CoreGraduallyPipe,
  CoreLongListPipe,
  CoreNounPipe,
  CorePlainTextPipe,
  CoreSecondsToHMSPipe,
  CoreTimeAgoPipe,
  CoreToLocaleStringPipe,
];

@NgModule({
  declarations: PIPES,
  exports: PIPES,
})
export class CorePipesModule {}
