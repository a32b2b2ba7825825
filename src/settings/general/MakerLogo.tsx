import logo from '../../assets/feldspire-logo.svg';
import style from './MakerLogo.module.css';

/** A light sheen sweeps across it now and then. */
export const MakerLogo = () => (
  <span className={style.logo}>
    <img src={logo} alt="Feldspire" />
  </span>
);
