/*
 * Bundles the three rating components in one module, which declares and exports the same list, so
 * templates of modules that import it can use them.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreRatingAggregateComponent } from './aggregate/aggregate';
import { CoreRatingRateComponent } from './rate/rate';
import { CoreRatingRatingsComponent } from './ratings/ratings';

const COMPONENTS = [CoreRatingAggregateComponent, CoreRatingRateComponent, CoreRatingRatingsComponent];

@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class CoreRatingComponentsModule {}
