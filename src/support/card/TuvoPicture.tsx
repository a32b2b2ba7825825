import clsx from 'clsx';
import tuvo from '../../assets/tuvo.svg';
import style from './SupportCall.module.css';

/** The assistant, with a bright ring while it speaks. */
export const TuvoPicture = ({ speaks }: { speaks: boolean }) => (
  <img className={clsx(style.tuvo, speaks && style.speaks)} src={tuvo} alt="" />
);
