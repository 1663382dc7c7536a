/** Takes measurements and traces, which stay in `requests`, and tells the time. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export const addTelemetry = (backend) =>
  backend.forAnyone({
    'POST /telemetry/api/client-metrics': () => ({}),
    'POST /telemetry/api/traces': () => ({}),
    'POST /telemetry/api/config/check': () => ({ enabled: true }),
    'POST /telemetry/api/time/sync': () => ({ serverReceiveTime: Date.now(), serverSendTime: Date.now() }),
  });
