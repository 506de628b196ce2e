/*
 * Answers the report of an action on predictions without storing anything: ids above 50 get a
 * warning, so [7, 51] warns about 51 only, and an empty list gives none.
 */
import { type SiteFunctions, siteFunction } from '../function';
import { int, listOf, text } from '../parameters';

/** The highest id of a prediction on this site. */
const LAST_PREDICTION = 50;

export const insights: SiteFunctions = {
  report_insights_action_executed: siteFunction(
    { actionname: text, predictionids: listOf(int) },
    ({ predictionids }) => ({
      warnings: predictionids
        .filter((id) => id > LAST_PREDICTION)
        .map((id) => ({
          item: 'prediction',
          itemid: id,
          warningcode: 'errorpredictionnotfound',
          message: `There is no prediction ${id}.`,
        })),
    }),
  ),
};
