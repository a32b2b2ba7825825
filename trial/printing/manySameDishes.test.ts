import { trySeeds } from '../seeds.ts';
import { sameDishesAtBoth, sameDishesForOthers } from './sameDishes.ts';

trySeeds('the same dishes at two registers that share a kitchen', [sameDishesAtBoth], {
  732355209: 'what nobody could tell of a part when it was paid was never made',
  721392106: 'a course was called while its ticket could not be read, and both registers printed it',
  384801700: 'one more of a dish hid that the first one was still due, and it was never made',
  532173216: 'of two coffees to come one was paid apart before a power cut, and the other one counted as made',
  318653854: 'a part that came off its ticket right after a start left behind what was due of it',
});
trySeeds('the same dishes, and one register prints for all', [sameDishesForOthers], {
  313816185: 'one of two soups was paid apart, another one counted as gone for it, and the part was cooked once more',
  84597540: 'a part was paid before its ticket had been heard of, and hid that the other dish was still to be made',
  168278211: 'what a guest paid apart was due already, since its bon may have been out, and came out once more',
  436983138: 'a new register had nothing to pay with, since its connection failed whenever somebody wanted to pay',
  648231715: 'what a handheld had ordered was paid apart before it was printed, and never made',
  457704598: 'a register died before a part was off its ticket, and what was on the part was cooked twice',
  140565312: 'what a handheld ordered for later came out at once, and again after a power cut',
});
