import { Tooltip } from '@/ui/kit';
import './brand.css';

/** Tells that the product may still change. */
export const BetaBadge = () => (
  <Tooltip title="Beta 버전 — 일부 기능이 변경될 수 있습니다" placement="bottom">
    <span className="beta-badge">BETA</span>
  </Tooltip>
);
