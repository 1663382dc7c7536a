import { assetUrl } from '@/core/support/edition';
import { classNames } from '@/ui/kit';
import './brand.css';

/** The name of the product as a picture. */
export const Logo = ({ className }: { className?: string }) => (
  <img
    className={classNames('logo', className)}
    src={assetUrl('img/logo/logo-light-full.png')}
    alt="Kestrova logo"
    fetchPriority="high"
  />
);
