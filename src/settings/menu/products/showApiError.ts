import { errorCodeOf } from '../../../service/apiFailure.ts';
import { tellError } from '../../tellError.ts';
import { tellSaveError } from '../entryWork.ts';

/** Says why a change of a product failed. */
export function showApiError(error: unknown): void {
  if (errorCodeOf(error) === 'invalid_schedule') tellError('schedule_invalid_time');
  else tellSaveError(error);
}
