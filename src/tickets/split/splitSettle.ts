import type { CartState } from '../../cart/store/cartState.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { aggregate } from '../../printing/kitchen/printedLines.ts';
import { api } from '../../service/api.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { SPLIT_CONTRACT } from '../../service/orders/split/splitProbe.ts';
import type { SplitSelectionEntry } from '../../service/orders/split/splitSelection.ts';
import {
  buildSplitUpdateBody,
  interpretSplitUpdate,
  type SplitOutcome,
  splitUpdatePath,
} from '../../service/orders/split/splitUpdate.ts';
import { keepsSplitRefusals, useFeaturesStore } from '../../shop/featuresStore.ts';
import { holdSplitSettle, releaseSplitSettle } from '../../unsent/split/flushSettles.ts';
