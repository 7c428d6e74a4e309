/// Refers to a callable for as long as a call lasts, so that drawing functions take lambdas without copying them.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace tendora {

template <class Signature>
class FunctionRef;

template <class Out, class... In>
class FunctionRef<Out(In...)> {
public:
    template <class F>
        requires(!std::is_same_v<std::remove_cvref_t<F>, FunctionRef> && std::is_invocable_r_v<Out, F&, In...>)
    FunctionRef(F&& f)
        : m_target(const_cast<void*>(static_cast<const void*>(std::addressof(f)))),
          m_call([](void* target, In... in) -> Out {
              F& function = *static_cast<std::remove_reference_t<F>*>(target);
              if constexpr (std::is_void_v<Out>)
                  static_cast<void>(function(std::forward<In>(in)...));
              else
                  return function(std::forward<In>(in)...);
          })
    {
    }

    Out operator()(In... in) const { return m_call(m_target, std::forward<In>(in)...); }

private:
    void* m_target;
    Out (*m_call)(void*, In...);
};

class Ui;
using Draw = FunctionRef<void(Ui&)>;

} // namespace tendora
